/*
 * Draws the account screens and carries out what the visitor does on them. The mode picks either
 * the welcome screen or a form, whose fields and request come from the table of forms. A form is
 * first put on the page and then wired up. Submitting it waits for the account service and either
 * ends the screen through the done callback or shows a sentence in the panel's status line. The
 * registration form also stays locked until the policies have been loaded.
 */
import { hasReturned, SIGN_IN_UNFINISHED } from "../../backend/transport/return-code";
import { pageAddress } from "../../kit/address";
import { whileBusy } from "../../kit/busy";
import { draw, elementOf, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { findPublished } from "../../kit/publish";
import { say } from "../../kit/status";
import { accountService } from "../account-service";
import { accountProblem } from "../failure-text";
import { brand } from "../look/brand";
import { revealPasswords, showHandleProblem, typedIn } from "../look/fields";
import { lineIcon } from "../look/line-icons";
import { offerProviders, providerButtons } from "../look/provider-buttons";
import { rememberEmail } from "../look/typed-email";
import { ACCOUNT_FORMS, type AccountForm, plainSignIn } from "./forms";
import { isWholeSet, policiesInForce } from "./policies-in-force";

/** Draws one sign-in screen into the root. */
export function authenticate(root: HTMLElement, mode: string, done: () => void): void {
  // An empty mode counts as the welcome screen. That screen has no form or sign-out button, so it
  // doesn't need the done callback.
  if (!mode || mode === "welcome") drawWelcome(root);
  else drawForm(root, mode, done);
}

/**
 * Appends the panel to the root without clearing it, so whatever the root already holds stays
 * there.
 */
function drawForm(root: HTMLElement, mode: string, done: () => void): void {
  // Read once, when the screen is drawn. Without a published transport this is null, and the
  // screen is drawn as for a visitor.
  const member = findPublished("RerozoraBackend")?.user() ?? null;
  // Only a member can choose a new password, and the link in a recovery mail signs them in.
  const [shown, needsLink] = mode === "password" && !member ? ["recover", true] : [mode, false];
  // A mode that isn't in the table gets the plain sign-in form, but the section's class still
  // carries the mode as it was given.
  const form = ACCOUNT_FORMS.get(shown) ?? plainSignIn;
  const panel = elementOf(
    screen(
      shown,
      html`
        <h2 tabindex="-1">${form.heading}</h2>
        ${form.caption && html`<p class="auth-caption">${form.caption}</p>`}
        ${member && !["password", "register"].includes(shown) && forMember}
        <form id="auth-form" autocomplete="on" novalidate>
          ${form.fields(member?.email ?? "")}
          <button type="submit" class="primary button wide">${form.submit}</button>
        </form>
        <p class="notice status-line" role="status"></p>
        ${form.next && html`<div data-next hidden>${form.next}</div>`}
        ${["login", "register"].includes(shown) && providers()}
        ${shown === "recover" && !member && backToLogIn}
        ${shown === "register" ? haveAccount : !member && noAccount}
      `,
    ),
  );
  root.append(panel);
  const status = panel.querySelector<HTMLElement>(".notice");
  // For example, a visitor who opens the password screen without being signed in gets the recovery
  // form together with this explanation.
  if (needsLink) say(status, "Request a password reset email first, then use its link to choose a new password.");
  else if (shown === "login" && hasReturned()) say(status, SIGN_IN_UNFINISHED, "failed");
  revealPasswords(panel);
  // The provider buttons have a status line of their own, so their messages don't replace those of
  // the form. On screens without these buttons it is null.
  offerProviders(panel, { service: accountService, status: panel.querySelector("[data-provider-status]") });
  rememberEmail(partOf<HTMLFormElement>(panel, "form"));
  answerForm(panel, form, status, done);
  answerSignOut(panel, status, done);
  // Not awaited, because it reports its own failures. It disables the submit button before its
  // first await, so the form is already locked when this call returns.
  if (shown === "register") void showPolicies(panel, status);
}

const screen = (mode: string, content: Markup): Markup => html`
  <section class="connected-auth auth-app ${`auth-${mode}`}">
    <div class="auth-panel">${brand()}${content}</div>
  </section>
`;

const providers = (): Markup => html`
  ${providerButtons("or continue with", ["google"])}
  <p class="status-line" role="status" data-provider-status></p>`;

const noAccount = html`<p class="auth-other">
  Don’t have an account? <a class="text-link" href="#/auth/register">Sign Up</a>
</p>`;
const haveAccount = html`<p class="auth-other">
  Already have an account? <a class="text-link" href="#/auth/login">Log In</a>
</p>`;
const backToLogIn = html`<p class="auth-other"><a class="text-link" href="#/auth/login">Back to Log In</a></p>`;
/**
 * Shown to a member who opens a sign-in or recovery screen although they are already signed in.
 */
const forMember = html`
  <div class="auth-member">
    <a class="text-link" href="#/home">Continue to your stories</a>
    <button type="button" class="button quiet" data-sign-out>Sign out</button>
  </div>`;

function drawWelcome(root: HTMLElement): void {
  const policy = (name: string, doc: string) =>
    html`<a class="text-link" href="${pageAddress("legal-center/index", { doc })}">${name}</a>`;
  draw(
    root,
    screen(
      "welcome",
      html`
        <p class="auth-tagline">Stories that feel real.</p>
        <a class="button wide" href="#/auth/login">${lineIcon("envelope")}Continue with Email</a>
        ${providers()}
        ${noAccount}
        <p class="auth-policies">
          ${policy("Terms of Service", "terms")}
          ${policy("Privacy Policy", "privacy")}
          ${policy("Acceptable Use", "aup")}
        </p>
      `,
    ),
  );
  offerProviders(root, { service: accountService, status: root.querySelector("[data-provider-status]") });
}

/**
 * Sends the form and shows the outcome. The form's send function decides which: null means that
 * the member is signed in and the screen is finished, a string is the sentence to show on it.
 * Registering without getting a session, for example, gives a sentence, so the title becomes
 * "Check your email", the typed address appears below it, and the form makes way for "Sign up
 * again".
 */
function answerForm(
  panel: HTMLElement,
  { heading, send, hidesWhenSent, sentHeading }: AccountForm,
  status: HTMLElement | null,
  done: () => void,
) {
  const title = partOf(panel, "h2");
  const form = partOf<HTMLFormElement>(panel, "form");
  const submit = partOf<HTMLButtonElement>(form, "[type=submit]");
  const next = panel.querySelector<HTMLElement>("[data-next]");
  form.addEventListener("submit", async (event) => {
    event.preventDefault();
    // A custom message makes a field invalid until it is cleared. If one stayed from the last
    // attempt, the check below would refuse the form even after the handle had been changed.
    form.querySelector<HTMLInputElement>('[autocomplete="nickname"]')?.setCustomValidity("");
    // The form has novalidate, so the browser doesn't check it before this event. That lets the
    // old message be cleared first, and the check happens here instead.
    if (submit.disabled || !form.reportValidity()) return;
    const running = "Contacting the account service…";
    // The problem is used twice: the handle field may show it, and it is returned as the text for
    // the failure.
    const failed = (failure: unknown) => {
      const problem = accountProblem(failure);
      showHandleProblem(form, problem);
      return problem;
    };
    // The service is awaited inside the work, so a page without a transport fails in the same way
    // as a refused request.
    const sent = await whileBusy({ controls: [submit], status, running, failed }, async () =>
      send(await accountService(), form),
    );
    // After a failure the form stays as it was typed, so that the member can correct it and try
    // again.
    if (!sent.done) return;
    if (sent.result === null) {
      // Submitting again would end the session that has just begun.
      submit.disabled = true;
      location.hash = "#/home";
      return done();
    }
    say(status, sent.result, "done");
    if (sentHeading) {
      title.textContent = sentHeading;
      title.after(elementOf(html`<p class="auth-caption" data-sent-to><bdi>${typedIn(form, "email")}</bdi></p>`));
    }
    if (next) next.hidden = false;
    if (hidesWhenSent) {
      // If the form stayed, it would look as if nothing had been sent. Its button had the focus, which moves to the
      // title.
      partOf<HTMLInputElement>(form, "[name=password]").value = "";
      form.hidden = true;
      title.focus();
    }
  });
  // Undoes what sending changed, so that the form can be sent again. The address has to go,
  // because the next sending adds a new one below the title. The other fields keep what was typed,
  // but the password was cleared.
  panel.querySelector("[data-again]")?.addEventListener("click", () => {
    form.hidden = false;
    title.textContent = heading;
    panel.querySelector("[data-sent-to]")?.remove();
    if (next) next.hidden = true;
    say(status, "");
    partOf(form, "input").focus();
  });
}

/**
 * Does nothing on screens without the sign-out button. The done callback runs only after a
 * successful sign-out; a failure is reported and leaves the screen in place.
 */
function answerSignOut(panel: HTMLElement, status: HTMLElement | null, done: () => void): void {
  const button = panel.querySelector<HTMLButtonElement>("[data-sign-out]");
  button?.addEventListener("click", async () => {
    const signedOut = await whileBusy({ controls: [button], status, failed: accountProblem }, async () =>
      (await accountService()).signOut(),
    );
    if (signedOut.done) done();
  });
}

/** Shows the policies in force. Nobody can sign up until they are shown. */
async function showPolicies(panel: HTMLElement, status: HTMLElement | null): Promise<void> {
  const submit = partOf<HTMLButtonElement>(panel, "[type=submit]");
  const place = partOf(panel, "[data-policies]");
  // This runs before anything is awaited, so there is no moment at which the form could be sent
  // without the policies.
  submit.disabled = true;
  try {
    const documents = await (await accountService()).legalDocuments();
    // An incomplete set counts as a failure: the error goes to the catch below, and no checkbox is
    // drawn.
    if (!isWholeSet(documents)) throw new Error("The current registration policy set could not be verified.");
    // The place is inside the form, so the required checkbox takes part in its validity check and
    // its value is sent with the registration.
    draw(
      place,
      html`
        <p>Review the policies currently active on the service:</p>
        ${policiesInForce(documents)}
        <label class="auth-check">
          <input type="checkbox" name="accepted" required>
          <span>
            I am 18 or older, accept the Terms, Acceptable Use and applicable distribution terms, and acknowledge the
            Privacy and Safety policies, including the three-strike rule.
          </span>
        </label>
      `,
    );
    submit.disabled = false;
  } catch (failure) {
    // The submit button stays disabled here, so registration remains closed on this screen.
    say(status, accountProblem(failure), "failed");
  }
}
