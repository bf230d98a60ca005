/*
 * Draws the sign-up fields, reads them into the data for the service and helps with choosing a
 * handle. `readSignUp` finds most values by field name, the handle helpers find inputs by their
 * `auth-` ids, so both must match the markup. The handle's custom error is shared: `askForHandle`
 * sets it on submit, and typing or a new suggestion clears it.
 */
import type { SignUpForm } from "../../backend/transport/registration";
import { html, type Markup } from "../../kit/html";
import { handleAsSent, suggestedHandle } from "../handle";
import { accountField, countryField, emailField, handleField, newPassword, typedIn } from "../look/fields";
import { policyLink } from "./policies";

/**
 * The display name needs its pattern besides `minlength`, which also counts outer spaces: " ab "
 * has four characters, but only two that count.
 */
export const signUpFields = (today: Date): Markup => html`
  ${accountField(emailField)}
  ${accountField({
    name: "displayName",
    label: "Display Name",
    icon: "person",
    input: {
      type: "text",
      minlength: 3,
      maxlength: 40,
      // Spaces at the start and end don't count.
      pattern: "\\s*\\S.+\\S\\s*",
      title: "At least 3 characters",
      autocomplete: "name",
      placeholder: "Your display name",
    },
  })}
  ${accountField(handleField("username", { placeholder: "Choose a unique public handle" }))}
  ${accountField(countryField)}
  ${accountField({
    name: "dob",
    label: "Date of Birth",
    icon: "calendar",
    input: { type: "date", max: latestBirthday(today), autocomplete: "bday" },
  })}
  <label class="auth-check">
    <input type="checkbox" id="auth-generate-handle">Suggest a handle from my display name
  </label>
  <p class="field-hint">Public handle availability is checked by the account service.</p>
  ${accountField(newPassword)}
  <fieldset class="auth-agreements">
    <legend class="visually-hidden">Your agreement</legend>
    ${requiredTicks().map(
      (words) => html`<label class="auth-check"><input type="checkbox" required><span>${words}</span></label>`,
    )}
    <label class="auth-check">
      <input type="checkbox" name="marketing">
      <span>Send me optional REROZORA updates</span>
    </label>
  </fieldset>
`;

/**
 * Each sentence gets a required box, and `readSignUp` reports `accepted` only if all required
 * boxes are ticked. The list is built on drawing, since the distribution terms depend on the
 * installation.
 */
const requiredTicks = (): Markup[] => [
  html`I am 18 years or older`,
  ...["Terms of Service", "Privacy Policy", "Acceptable Use Policy"].map(
    (name) => html`I agree to the ${policyLink(name)}`,
  ),
  html`I acknowledge the ${policyLink("Safety")}`,
  html`I agree to the applicable ${policyLink("Distribution Terms")}`,
];

/** Eighteen years ago today, as a date input writes it. */
export function latestBirthday(today: Date): string {
  const [year, month] = [today.getFullYear() - 18, today.getMonth()];
  // Day 0 of the next month is the last day of this one. On 29 February 2028 the year is 2010,
  // whose February has 28 days, so the result is 2010-02-28 and not a date that doesn't exist.
  const daysInMonth = new Date(year, month + 1, 0).getDate();
  const twoDigits = (count: number) => String(count).padStart(2, "0");
  return `${year}-${twoDigits(month + 1)}-${twoDigits(Math.min(today.getDate(), daysInMonth))}`;
}

/**
 * Email and name lose their outer spaces, but the password goes as typed, since spaces may belong
 * to it.
 */
export function readSignUp(form: HTMLFormElement): SignUpForm {
  return {
    email: typedIn(form, "email").trim(),
    password: typedIn(form, "password"),
    name: typedIn(form, "displayName").trim(),
    country: typedIn(form, "country"),
    birth_date: typedIn(form, "dob"),
    accepted: Array.from(form.querySelectorAll<HTMLInputElement>("input[type=checkbox][required]")).every(
      ({ checked }) => checked,
    ),
    handle: handleAsSent(typedIn(form, "username")),
    marketing: typedIn(form, "marketing") !== "",
  };
}

const inputOf = (form: HTMLFormElement, id: string): HTMLInputElement | null => form.querySelector(`#auth-${id}`);

/** While its box is ticked, each change of the display name suggests a new handle. */
export function suggestHandles(form: HTMLFormElement): void {
  const [wanted, name, handle] = ["generate-handle", "displayName", "username"].map((id) => inputOf(form, id));
  if (!wanted || !name || !handle) return;
  // `typed` is the handle from before the box was ticked, `suggested` the last one written here.
  let [typed, suggested] = ["", ""];
  const suggest = () => {
    if (!wanted.checked) return;
    const [random = 0] = crypto.getRandomValues(new Uint32Array(1));
    suggested = suggestedHandle(name.value, random);
    handle.value = suggested;
    // Setting a value from code fires no `input` event, so the listener below wouldn't clear the
    // error.
    handle.setCustomValidity("");
  };
  wanted.addEventListener("change", () => {
    // The typed handle must be saved before `suggest` overwrites it. Unticking brings it back only
    // if the suggestion is unchanged, so a handle edited since then is kept.
    if (wanted.checked) typed = handle.value;
    else if (typed && handle.value === suggested) handle.value = typed;
    suggest();
  });
  name.addEventListener("input", suggest);
  handle.addEventListener("input", () => handle.setCustomValidity(""));
}

/** Spaces alone aren't a handle, but the browser would accept them in a required field. */
export function askForHandle(form: HTMLFormElement): void {
  const handle = inputOf(form, "username");
  if (!handle) return;
  handle.value = handle.value.trim().replace(/^@/, "");
  handle.setCustomValidity(handle.value ? "" : "Choose a username.");
}
