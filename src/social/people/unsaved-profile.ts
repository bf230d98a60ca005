/*
 * Carries unsaved edits of the profile form over as JSON text. Each changed field is kept as a
 * pair: the stored value that the edit was based on, and the typed one.
 */
import { typedText } from "../../backend/typed-text";
import { parseJson, recordOf, textOf } from "../../kit/read";
import { nothingUnsaved } from "../../kit/typed-work";
import type { PublicUserProfile } from "../records";

/** What was changed in the form and not saved stays in this tab, until something else is stored in its place. */
export function unsavedProfile(form: HTMLFormElement, profile: PublicUserProfile) {
  const typed = typedText("profile");
  const stored = (name: string) => textOf(recordOf(profile)[name]);

  return {
    bringBack(): void {
      const unsaved = recordOf(parseJson(typed.read()));
      for (const field of form.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>("[name]")) {
        const { was, now } = recordOf(unsaved[field.name]);
        // An edit comes back only if the profile still holds the value it was based on. If `was`
        // is "Ann" and the profile now says "Anna", the field is left alone.
        if (was === stored(field.name)) field.value = textOf(now);
      }
    },
    keep(): void {
      const changed = [...new FormData(form)]
        .filter(([name, text]) => text !== stored(name))
        .map(([name, now]) => [name, { was: stored(name), now }]);
      if (typed.keep(changed.length > 0 ? JSON.stringify(Object.fromEntries(changed)) : "")) nothingUnsaved(form);
    },
    forget(): void {
      typed.keep("");
      nothingUnsaved(form);
    },
  };
}
