import { pageAddress } from "../kit/address";

let leaving: Promise<never> | undefined;

/**
 * Replaces this page, once: a second order would cut the first one off. Never settles, so that the form that led here
 * stays closed until the page is gone: a second press would end the session that has just begun.
 */
export function openHome(): Promise<never> {
  if (!leaving) {
    leaving = new Promise(() => {});
    location.replace(pageAddress("home"));
  }
  return leaving;
}
