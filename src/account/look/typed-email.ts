import { tabStore } from "../../kit/storage";

const KEY = "rerozora.typed-email";

/** The address typed into one account form stands in the next one too, until somebody is signed in. */
export function carryEmail(form: HTMLFormElement): void {
  const field = form.querySelector<HTMLInputElement>("#auth-email");
  if (!field) return;
  field.value ||= tabStore.read(KEY) ?? "";
  field.addEventListener("input", () => tabStore.write(KEY, field.value));
}

export const forgetEmail = (): boolean => tabStore.remove(KEY);
