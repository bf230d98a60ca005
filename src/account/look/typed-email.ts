import { tabStore } from "../../kit/storage";

const KEY = "rerozora.typed-email";

/** Fills in the email address that the member has typed in another account form. It is forgotten after the sign-in. */
export function rememberEmail(form: HTMLFormElement): void {
  const field = form.querySelector<HTMLInputElement>("#auth-email");
  if (!field) return;
  field.value ||= tabStore.read(KEY) ?? "";
  field.addEventListener("input", () => tabStore.write(KEY, field.value));
}

export const forgetEmail = (): boolean => tabStore.remove(KEY);
