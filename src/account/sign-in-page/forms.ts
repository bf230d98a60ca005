/*
 * Carries a sign-in form from the submit event to the account service and its result to the status
 * line. `answerForm` holds the common steps and takes what differs from `SUBMISSIONS`. A `send`
 * resolves to a closing sentence, throws, or never settles because `leaveSignIn` is leaving the
 * page.
 */
import type { Backend } from "../../backend/client";
import { whileBusy } from "../../kit/busy";
import { say } from "../../kit/status";
import { signInProblem } from "../failure-text";
import { showHandleProblem, typedIn } from "../look/fields";
import { NO_MAIL } from "../no-mail";
import { leaveSignIn } from "../sign-in-addresses";
import { askForHandle, readSignUp } from "./sign-up-fields";
import type { View } from "./views";

interface Submission {
  running: string;
  /** Runs before the browser checks the fields. */
  prepare?: (form: HTMLFormElement) => void;
  /** Returns a sentence that says what the member does next. Never settles if the page is being left. */
  send: (backend: Backend, form: HTMLFormElement, showStatus: (text: string) => void) => Promise<string>;
}

/**
 * The welcome view has no form. Any other name added to `View` needs an entry here to compile.
 */
const SUBMISSIONS: Readonly<Record<Exclude<View, "welcome">, Submission>> = {
  login: {
    running: "Signing in…",
    async send(backend, form, showStatus) {
      const remember = typedIn(form, "remember") !== "";
      try {
        await backend.signIn(typedIn(form, "email"), typedIn(form, "password"), { remember });
      } catch (failure) {
        emptyPassword(form);
        throw failure;
      }
      // It is shown now because the promise returned next never settles, so `answerForm` gets no
      // sentence to show.
      showStatus("Signed in. Opening your stories…");
      return leaveSignIn();
    },
  },
  reset: {
    running: "Sending reset link…",
    async send(backend, form) {
      await backend.resetPassword(typedIn(form, "email"));
      return "If an account exists for this address, a password reset email has been sent. Check your inbox and spam folder.";
    },
  },
  signup: {
    running: "Creating your account…",
    prepare: askForHandle,
    async send(backend, form, showStatus) {
      const { session } = await backend.signUp(readSignUp(form));
      // Without a session the form stays on screen, so the password is emptied before that case is
      // decided.
      emptyPassword(form);
      if (!session) {
        return `Check your email to confirm your account, then log in. Your public handle is only reserved once the account service confirms it. ${NO_MAIL}`;
      }
      showStatus("Account created. Opening ZeduzuruRizi…");
      return leaveSignIn();
    },
  },
};

/**
 * `service` is called anew for each submission. The page's version waits for a running sign-out,
 * so that it can't end the session that a sign-in has just begun.
 */
export function answerForm(view: View, form: HTMLFormElement, service: () => Promise<Backend>): void {
  if (view === "welcome") return;
  const { running, prepare, send } = SUBMISSIONS[view];
  const status = form.querySelector<HTMLElement>("#auth-status");
  const submit = form.querySelector<HTMLButtonElement>("button[type=submit]");
  const failed = (failure: unknown) => {
    const problem = signInProblem(failure);
    showHandleProblem(form, problem);
    return problem;
  };
  form.addEventListener("submit", async (event) => {
    // This comes before every return, or the browser would submit the form itself and load a new
    // page.
    event.preventDefault();
    if (!submit || submit.disabled) return;
    const email = form.querySelector<HTMLInputElement>("#auth-email");
    if (email) email.value = email.value.trim();
    // `askForHandle` sets or clears the handle's custom error, which `reportValidity` then reads,
    // so the order matters.
    prepare?.(form);
    if (!form.reportValidity()) return;
    const sent = await whileBusy({ controls: [submit], status, running, failed }, async () =>
      send(await service(), form, (text) => say(status, text, "done")),
    );
    if (sent.done) say(status, sent.result, "done");
  });
}

function emptyPassword(form: HTMLFormElement): void {
  const password = form.querySelector<HTMLInputElement>("#auth-password");
  if (password) password.value = "";
}
