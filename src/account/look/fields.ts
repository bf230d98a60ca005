import { closestTo } from "../../kit/closest-to";
import { attributes, html, type Markup } from "../../kit/html";
import { countries } from "../countries";
import { type LineIcon, lineIcon } from "./line-icons";

type Attributes = Parameters<typeof attributes>[0];

export interface AccountField {
  name: string;
  label: string;
  icon: LineIcon;
  /** Everything else the input carries: type, limits, `autocomplete`. */
  input: Attributes;
  /** Stands for the input, for example a list. */
  control?: (common: Markup) => Markup;
}

/** Names and addresses are no prose, which a phone would mend. */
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
    // Many write an at sign before it. The pattern alone sets the limit: cut off at one, a pasted handle would lose its
    // end unseen.
    pattern: "\\s*@?[A-Za-z0-9_]{3,30}\\s*",
    title: "3 to 30 letters, numbers or underscores",
    "aria-describedby": "auth-handle-hint",
    autocomplete: "nickname",
    ...AS_TYPED,
    ...input,
  },
});

/** Registration takes the two letters that stand for a country; nobody has to know them. */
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

/** A labelled line with its icon; a password can be shown and hidden. */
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

/** The show and hide controls of every password below the element. */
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

/** A refused handle is told at its field, too, which can be far above the button. */
export function tellAtHandle(form: HTMLFormElement, problem: string): void {
  const field = form.querySelector<HTMLInputElement>('[autocomplete="nickname"]');
  if (!field || !/\bhandle\b/i.test(problem)) return;
  field.setCustomValidity(problem);
  field.reportValidity();
  field.addEventListener("input", () => field.setCustomValidity(""), { once: true });
}

/** What a named control of the form holds; nothing for an empty box. */
export function typedIn(form: HTMLFormElement, name: string): string {
  const value = new FormData(form).get(name);
  return typeof value === "string" ? value : "";
}
