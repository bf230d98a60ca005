import { hasReturned, SIGN_IN_UNFINISHED } from "../../backend/transport/return-code";
import { hasSignedOutSession } from "../../backend/transport/session-storage";
import { pageAddress } from "../../kit/address";
import { draw } from "../../kit/html";
import { say } from "../../kit/status";
import { accountService } from "../account-service";
import { drawScene } from "../look/brand";
import { revealPasswords } from "../look/fields";
import { offerProviders } from "../look/provider-buttons";
import { rememberEmail } from "../look/typed-email";
import { leaveSignIn } from "../sign-in-addresses";
import { answerForm } from "./forms";
import { openLanguages } from "./language";
import { openNotice, openPolicies } from "./policies";
import { askToSignOut, signOut } from "./sign-out";
import { suggestHandles } from "./sign-up-fields";
import { VIEWS, type View } from "./views";

/** What to tell a visitor if the link in a mail hasn't signed them in. */
const LINKS: Record<string, string> = {
  // The link was valid, so the email address is confirmed. But only the browser that requested the link can sign in
  // with it.
  elsewhere:
    "If you were confirming your email, you’re all set: log in now. If you were resetting your password, request a new link in this browser.",
  unused:
    "This link has expired or has already been used. Log in, or sign up again to get a new one. If you were resetting your password, request a new link in this browser.",
};

/** The page on which visitors sign in or sign up, and to which every sign-out leads. */
export function signInPage(): void {
  const root = document.getElementById("auth-app");
  const content = document.getElementById("auth-content");
  if (!root || !content) return;
  const { searchParams, hash } = new URL(location.href);
  // The address that a provider's page leads back to names no view.
  const view = searchParams.get("view") ?? (hasReturned() || hash === "#/auth/login" ? "login" : "welcome");
  if (!isView(view)) {
    location.replace(pageAddress("auth"));
    return;
  }

  root.classList.add(`auth-${view}`);
  const { title, markup } = VIEWS[view];
  if (title) document.title = title;
  draw(content, markup());
  drawScene();

  const status = document.getElementById("auth-status");
  const isSignOut = searchParams.get("signout") === "1";
  const hasSignedOut = isSignOut && hasSignedOutSession();
  const link = LINKS[searchParams.get("link") ?? ""] ?? "";
  if (isSignOut || link) history.replaceState(history.state, "", `${location.pathname}?view=${view}`);
  // The page before has ended the session on this device. It still has to end on the server.
  const signingOut = hasSignedOut ? signOut(status) : Promise.resolve();
  const service = async () => {
    const backend = await accountService();
    await signingOut;
    return backend;
  };

  const form = document.getElementById("auth-form");
  if (form instanceof HTMLFormElement) {
    rememberEmail(form);
    answerForm(view, form, service);
    suggestHandles(form);
  }
  revealPasswords(root);
  openPolicies(root);
  openLanguages(root);
  offerProviders(root, { service, status, failed: status ? undefined : openNotice });
  if (!hasSignedOut && (isSignOut || view === "login")) void welcomeBack(status, isSignOut, link);
}

const isView = (name: string): name is View => Object.hasOwn(VIEWS, name);

/**
 * Sends a member who is already signed in on to their stories, or asks whether they want to sign out. Tells a visitor
 * why their link or provider hasn't signed them in.
 */
async function welcomeBack(status: HTMLElement | null, isSignOut: boolean, link: string): Promise<void> {
  const backend = await accountService().catch(() => null);
  if (backend?.user()) {
    if (isSignOut) return askToSignOut(status);
    say(status, "Signed in. Opening your stories…", "done");
    return leaveSignIn();
  }
  if (link) say(status, link);
  else if (hasReturned()) say(status, SIGN_IN_UNFINISHED, "failed");
}
