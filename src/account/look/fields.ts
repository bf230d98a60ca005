import { closestTo } from "../../kit/closest-to";
import { attributes, html, type Markup } from "../../kit/html";
import { countries } from "../countries";
import { type LineIcon, lineIcon } from "./line-icons";

type Attributes = Parameters<typeof attributes>[0];

export interface AccountField {
  name: string;
  label: string;
  icon: LineIcon;
  /** The input's other attributes: type, limits, `autocomplete`. */
  input: Attributes;
  /** Draws another control in place of the input, for example a list. */
  control?: (common: Markup) => Markup;
}

/** Keeps phones from correcting or capitalising names and addresses. */
export const AS_TYPED = { autocapitalize: "none", autocorrect: "off", spellcheck: "false" };

export const emailField: AccountField = {
  name: "email",
  label: "Email",
  icon: "envelope",
  input: { type: "email", maxlength: 254, autocomplete: "username", placeholder: "you@example.com", ...AS_TYPED },
};

export const handleField = (name: string, input: Attributes = {}): AccountField => ({
  name,
  label: "Public Handle",
  icon: "at",
  input: {
    type: "text",
    // Many members type an at sign first. There is no `maxlength`: it would cut off the end of a long pasted handle
    // without a word, while the pattern reports it.
    pattern: "\\s*@?[A-Za-z0-9_]{3,30}\\s*",
    title: "3 to 30 letters, numbers or underscores",
    "aria-describedby": "auth-handle-hint",
    autocomplete: "nickname",
    ...AS_TYPED,
    ...input,
  },
});

/** The service needs a two-letter country code. Members choose the country by name. */
export const countryField: AccountField = {
  name: "country",
  label: "Country",
  icon: "globe",
  input: { autocomplete: "country" },
  control: (common) => html`<select ${common}>
    <option value="">Choose your country</option>
    ${countries().map(([code, name]) => html`<option value="${code}">${name}</option>`)}
  </select>`,
};

const passwordField = (input: Attributes): AccountField => ({
  name: "password",
  label: "Password",
  icon: "lock",
  input: { type: "password", maxlength: 128, ...AS_TYPED, ...input },
});

export const knownPassword = passwordField({
  autocomplete: "current-password",
  placeholder: "Enter your password",
});

export const newPassword = passwordField({
  autocomplete: "new-password",
  minlength: 12,
  placeholder: "Create a password",
  "aria-describedby": "auth-password-hint",
});

/** A field with its label and icon. A password has a button that shows and hides it. */
export function accountField({ name, label, icon, input, control }: AccountField): Markup {
  const id = `auth-${name}`;
  const common = attributes({ id, name, required: true, ...input });
  return html`
    <div class="field">
      <label for="${id}">${label}</label>
      <div class="auth-input">
        ${lineIcon(icon)}
        ${control ? control(common) : html`<input ${common}>`}
        ${
          input.type === "password" &&
          html`<button type="button" class="auth-reveal" data-reveal="${id}" aria-label="Show password"
            aria-pressed="false">${lineIcon("eye")}</button>`
        }
      </div>
      ${
        input.autocomplete === "nickname" &&
        html`<p class="field-hint" id="auth-handle-hint">3 to 30 letters, numbers or underscores.</p>`
      }
      ${input.minlength === 12 && html`<p class="field-hint" id="auth-password-hint">At least 12 characters.</p>`}
    </div>
  `;
}

/** Handles the buttons that show and hide the passwords inside `root`. */
export function revealPasswords(root: HTMLElement): void {
  root.addEventListener("click", (event) => {
    const control = closestTo(event, "[data-reveal]");
    const input = control && document.getElementById(control.dataset.reveal ?? "");
    if (!control || !(input instanceof HTMLInputElement)) return;
    const shown = input.type === "password";
    input.type = shown ? "text" : "password";
    control.ariaPressed = String(shown);
    control.ariaLabel = shown ? "Hide password" : "Show password";
  });
}

/** Shows the refusal of a handle at its field as well, which can be far above the submit button. */
export function showHandleProblem(form: HTMLFormElement, problem: string): void {
  const field = form.querySelector<HTMLInputElement>('[autocomplete="nickname"]');
  if (!field || !/\bhandle\b/i.test(problem)) return;
  field.setCustomValidity(problem);
  field.reportValidity();
  field.addEventListener("input", () => field.setCustomValidity(""), { once: true });
}

/** The value of a form's control; empty for an unticked box. */
export function typedIn(form: HTMLFormElement, name: string): string {
  const value = new FormData(form).get(name);
  return typeof value === "string" ? value : "";
}
