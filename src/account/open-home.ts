import { appDestination, appRoot, pageAddress } from "../kit/address";
import { forgetEmail } from "./look/typed-email";

let leaving: Promise<never> | undefined;

/**
 * Replaces this page, once: a second order would cut the first one off. Never settles, so that the form that led here
 * stays closed until the page is gone: a second press would end the session that has just begun.
 */
export function openHome(): Promise<never> {
  if (!leaving) {
    forgetEmail();
    leaving = new Promise(() => {});
    location.replace(wayBack() ?? pageAddress("home"));
  }
  return leaving;
}

/** Where visitors sign in who are in the middle of something: afterwards they go on there. */
export const signInAddress = (): string => andBackHere("/auth/login");

/** The same for somebody new. */
export const signUpAddress = (): string => andBackHere("/auth/register");

/** Where members accept the policies in force, to go on here afterwards. */
export const policiesAddress = (): string => andBackHere("/auth/legal");

function andBackHere(screen: string): string {
  const here = new URL(location.href);
  // That is the way out, which some pages name in the hash, and no place on the page.
  if (here.hash.startsWith("#/auth")) here.hash = "";
  return pageAddress("account-sign-in", { from: here.href.slice(appRoot().href.length) }, screen);
}

function wayBack(): string | null {
  const from = new URLSearchParams(location.search).get("from");
  try {
    return from && appDestination(from);
  } catch {
    return null;
  }
}
