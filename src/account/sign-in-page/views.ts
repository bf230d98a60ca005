/*
 * Builds the markup of the sign-in page's views and lists them in `VIEWS`, from which the page
 * draws the one named in its address. Login, reset and sign-up pass their differences to
 * `formView`, while the welcome view has a layout of its own. The ids drawn here, such as
 * `auth-form` and `auth-status`, are looked up after drawing to attach the behaviour, so they must
 * change together with that code.
 */
import { pageAddress } from "../../kit/address";
import { html, type Markup } from "../../kit/html";
import { brand } from "../look/brand";
import { accountField, emailField, knownPassword } from "../look/fields";
import { lineIcon } from "../look/line-icons";
import { providerButtons } from "../look/provider-buttons";
import { languageControl } from "./language";
import { policyLink } from "./policies";
import { signUpFields } from "./sign-up-fields";

/**
 * These names also appear in the `view` parameter and in the page's `auth-…` class. A new one
 * needs an entry in `VIEWS`.
 */
export type View = "welcome" | "login" | "reset" | "signup";

/**
 * The welcome view gets no parameter, because the page falls back to it when the address names no
 * view.
 */
const address = (view: View): string => pageAddress("auth", view === "welcome" ? {} : { view });
const ALL_PROVIDERS = ["google", "apple", "discord"] as const;

/**
 * There is no status line here, so the page has failures of the provider buttons shown in a dialog
 * instead.
 */
const welcome = (): Markup => html`
  <div class="auth-top">${languageControl()}</div>
  <div class="auth-panel">
    ${brand()}
    <p class="auth-tagline">Stories that feel real.</p>
    <a class="button wide" href="${address("login")}">${lineIcon("envelope")}Continue with Email</a>
    ${providerButtons("or", ALL_PROVIDERS)}
    <p class="auth-other">Don’t have an account? <a href="${address("signup")}">Sign Up</a></p>
    <p class="auth-policies">
      ${policyLink("Terms of Service")}
      <span aria-hidden="true">│</span>
      ${policyLink("Privacy Policy")}
      <span aria-hidden="true">│</span>
      ${policyLink("Acceptable Use")}
    </p>
  </div>
`;

/** What is different in each of the three forms. `formView` adds what they share. */
interface FormView {
  heading: string;
  caption: string;
  submit: string;
  fields: Markup;
  /** Below the status line, still part of the form. */
  note?: Markup;
  /**
   * Stands outside the form, so buttons placed here don't belong to it.
   */
  after?: Markup;
}

/**
 * `novalidate` lets the submit event fire even if a field is invalid. Without it, the browser
 * would stop there, and `answerForm` couldn't tidy the email and handle before its own check.
 */
const formView = ({ heading, caption, submit, fields, note, after }: FormView): Markup => html`
  <div class="auth-panel">
    <a class="auth-back" href="${address("welcome")}" aria-label="Back">${lineIcon("back")}</a>
    ${brand()}
    <h2>${heading}</h2>
    <p class="auth-caption">${caption}</p>
    <form id="auth-form" novalidate>
      ${fields}
      <button type="submit" class="button wide">${submit}</button>
      <p id="auth-status" class="status-line" role="status"></p>
      ${note}
    </form>
    ${after}
  </div>`;

/**
 * The "remember" box starts ticked, and submitting reads it by its `name`.
 */
const login = (): Markup =>
  formView({
    heading: "Welcome back",
    caption: "Log in to continue your stories.",
    submit: "Log In",
    fields: html`
      ${accountField(emailField)}
      ${accountField(knownPassword)}
      <div class="auth-row">
        <label class="auth-check">
          <input type="checkbox" id="auth-remember" name="remember" checked>Keep me logged in
        </label>
        <a href="${address("reset")}">Forgot password?</a>
      </div>
    `,
    after: html`
      ${providerButtons("or continue with", ALL_PROVIDERS)}
      <p class="auth-other">Don’t have an account? <a href="${address("signup")}">Sign Up</a></p>`,
  });

const reset = (): Markup =>
  formView({
    heading: "Reset your password",
    caption: "Enter your email and we’ll send you a link to reset your password.",
    submit: "Send Reset Link",
    fields: accountField(emailField),
    note: html`
      <div class="auth-note">${lineIcon("envelope")}<div>
        <p>You’ll receive an email with a secure link to create a new password.</p>
        <p>Check your spam folder if you don’t see the email.</p>
      </div></div>
      <p class="auth-other"><a href="${address("login")}">Back to Log In</a></p>`,
  });

/**
 * The date is taken when the view is drawn and limits the date of birth that the form accepts.
 */
const signup = (): Markup =>
  formView({
    heading: "Create your account",
    caption: "Join ZeduzuruRizi and start your stories.",
    submit: "Create Account",
    fields: signUpFields(new Date()),
    after: html`
      ${providerButtons("or sign up with", ALL_PROVIDERS)}
      <p class="auth-other">Already have an account? <a href="${address("login")}">Log In</a></p>`,
  });

/**
 * `markup` is a function, so only the chosen view is built, with addresses and date as of that
 * moment. The welcome view has no title and leaves the document's own in place. A name that isn't
 * a key here sends the visitor to the plain sign-in address.
 */
export const VIEWS: Readonly<Record<View, { title?: string; markup: () => Markup }>> = {
  welcome: { markup: welcome },
  login: { title: "Log In · ZeduzuruRizi", markup: login },
  reset: { title: "Reset Password · ZeduzuruRizi", markup: reset },
  signup: { title: "Sign Up · ZeduzuruRizi", markup: signup },
};
