import { appDestination, appRoot, pageAddress } from "../kit/address";
import { forgetEmail } from "./look/typed-email";

let leaving: Promise<never> | undefined;

/**
 * Leaves for the home page, or for the page from which the member came to sign in. Only the first call counts, since a
 * second one would interrupt it. It never settles, so that the form stays disabled until the page is gone: submitting
 * it again would end the session that has just begun.
 */
export function leaveSignIn(): Promise<never> {
  if (!leaving) {
    forgetEmail();
    leaving = new Promise(() => {});
    location.replace(returnAddress() ?? pageAddress("home"));
  }
  return leaving;
}

/** The address of the sign-in screen. After signing in, the member comes back to this page. */
export const signInAddress = (): string => addressWithReturn("/auth/login");

/** The same for signing up. */
export const signUpAddress = (): string => addressWithReturn("/auth/register");

/** The same for accepting the policies in force. */
export const policiesAddress = (): string => addressWithReturn("/auth/legal");

function addressWithReturn(screen: string): string {
  const here = new URL(location.href);
  // Some pages use this hash to lead to the sign-in, so it isn't part of the place to come back to.
  if (here.hash.startsWith("#/auth")) here.hash = "";
  return pageAddress("account-sign-in", { from: here.href.slice(appRoot().href.length) }, screen);
}

function returnAddress(): string | null {
  const from = new URLSearchParams(location.search).get("from");
  try {
    return from && appDestination(from);
  } catch {
    return null;
  }
}
