import { appDestination, appRoot, pageAddress } from "../kit/address";

let leaving: Promise<never> | undefined;

/**
 * Replaces this page, once: a second order would cut the first one off. Never settles, so that the form that led here
 * stays closed until the page is gone: a second press would end the session that has just begun.
 */
export function openHome(): Promise<never> {
  if (!leaving) {
    leaving = new Promise(() => {});
    location.replace(wayBack() ?? pageAddress("home"));
  }
  return leaving;
}

/** Where visitors sign in who are in the middle of something: afterwards they go on there. */
export const signInAddress = (): string =>
  pageAddress("account-sign-in", { from: location.href.slice(appRoot().href.length) }, "/auth/login");

function wayBack(): string | null {
  const from = new URLSearchParams(location.search).get("from");
  try {
    return from && appDestination(from);
  } catch {
    return null;
  }
}
