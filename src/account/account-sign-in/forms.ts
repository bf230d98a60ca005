import type { Backend } from "../../backend/client";
import { html, type Markup } from "../../kit/html";
import { handleAsSent } from "../handle";
import {
  accountField,
  countryField,
  emailField,
  handleField,
  knownPassword,
  newPassword,
  typedIn,
} from "../look/fields";
import { NO_MAIL } from "../no-mail";

/** The forms of the connected screens: what they ask, what they send and what they say afterwards. */
export interface AccountForm {
  heading: string;
  caption?: string;
  submit: string;
  fields: (memberEmail: string) => Markup;
  /** Returns the sentence to show, or null when the member is now signed in. */
  send: (backend: Backend, form: HTMLFormElement) => Promise<string | null>;
  /** Whether the form is hidden and its password cleared once it has been sent. */
  hidesWhenSent?: boolean;
  /** The screen's heading once the form has been sent. The member's email address is shown below it. */
  sentHeading?: string;
  /** A link or button that is shown once the form has been sent. */
  next?: Markup;
}

const signIn: AccountForm["send"] = async (backend, form) => {
  const remember = !form.elements.namedItem("remember") || typedIn(form, "remember") !== "";
  await backend.signIn(typedIn(form, "email").trim(), typedIn(form, "password"), { remember });
  return null;
};

const emailAndPassword = () => html`${accountField(emailField)}${accountField(knownPassword)}`;

export const plainSignIn: AccountForm = {
  heading: "Sign in",
  submit: "Sign in",
  fields: emailAndPassword,
  send: signIn,
};

export const ACCOUNT_FORMS: ReadonlyMap<string, AccountForm> = new Map<string, AccountForm>([
  [
    "login",
    {
      heading: "Welcome back",
      caption: "Log in to continue your stories.",
      submit: "Log In",
      fields: () => html`
        ${emailAndPassword()}
        <div class="auth-row">
          <label class="auth-check"><input type="checkbox" name="remember" checked>Keep me logged in</label>
          <a class="text-link" href="#/auth/recover">Forgot password?</a>
        </div>`,
      send: signIn,
    },
  ],
  [
    "register",
    {
      heading: "Create your account",
      submit: "Create account",
      fields: registrationFields,
      hidesWhenSent: true,
      sentHeading: "Check your email",
      async send(backend, form) {
        const { session } = await backend.signUp({
          email: typedIn(form, "email").trim(),
          password: typedIn(form, "password"),
          name: typedIn(form, "name").trim(),
          handle: handleAsSent(typedIn(form, "handle")),
          country: typedIn(form, "country").toUpperCase(),
          birth_date: typedIn(form, "birth_date"),
          accepted: typedIn(form, "accepted") !== "",
        });
        return session
          ? null
          : `Check your email to confirm your account, then sign in. If nothing arrives, check your spam folder. ${NO_MAIL}`;
      },
      next: html`<button type="button" class="button quiet wide" data-again>Sign up again</button>`,
    },
  ],
  [
    "recover",
    {
      heading: "Recover your account",
      submit: "Send recovery email",
      fields: () => accountField(emailField),
      async send(backend, form) {
        await backend.resetPassword(typedIn(form, "email").trim());
        return "If this address is eligible, a recovery email will be sent. Check your inbox and spam folder.";
      },
    },
  ],
  [
    "password",
    {
      heading: "Choose a new password",
      submit: "Update password",
      // Password managers save the new password for the user name that they find next to it.
      fields: (memberEmail) => html`
        <input class="visually-hidden" type="email" autocomplete="username" value="${memberEmail}" readonly
          tabindex="-1" aria-hidden="true">
        ${accountField(newPassword)}
      `,
      hidesWhenSent: true,
      async send(backend, form) {
        await backend.updatePassword(typedIn(form, "password"));
        return "Your password has been updated.";
      },
      next: html`<a class="button quiet wide" href="#/home">Continue to your stories</a>`,
    },
  ],
]);

function registrationFields(): Markup {
  return html`
    ${accountField(emailField)}
    ${accountField({
      name: "name",
      label: "Display name",
      icon: "person",
      input: { type: "text", maxlength: 80, pattern: ".*\\S.*", title: "Your name", autocomplete: "name" },
    })}
    ${accountField(handleField("handle"))}
    ${accountField(countryField)}
    ${accountField({
      name: "birth_date",
      label: "Date of birth",
      icon: "calendar",
      input: { type: "date", autocomplete: "bday" },
    })}
    ${accountField(newPassword)}
    <div data-policies></div>`;
}
