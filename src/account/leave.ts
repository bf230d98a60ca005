import { pageAddress } from "../kit/address";

/**
 * Replaces this page. Never settles, so that the form that led here stays closed until the page is gone: a second
 * press would end the session that has just begun.
 */
export function openHome(): Promise<never> {
  location.replace(pageAddress("home"));
  return new Promise(() => {});
}
