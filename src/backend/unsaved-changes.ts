import { markFieldsSaved } from "../kit/mark-fields-saved";
import { parseJson, recordOf, textOf } from "../kit/read";
import { typedText } from "./typed-text";

/**
 * Keeps the unsaved changes of a form in this tab. `record` is what the form edits: if a field's stored value has
 * changed since, the member's change to that field isn't restored.
 */
export function unsavedChanges(name: string, form: HTMLFormElement, record: object) {
  const typed = typedText(name);
  const stored = (field: string) => textOf(recordOf(record)[field]);

  return {
    /** Returns whether any change was restored. */
    bringBack(): boolean {
      const unsaved = recordOf(parseJson(typed.read()));
      let isBack = false;
      for (const field of form.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>("[name]")) {
        const { was, now } = recordOf(unsaved[field.name]);
        if (was !== stored(field.name)) continue;
        field.value = textOf(now);
        isBack = true;
      }
      return isBack;
    },
    keep(): void {
      const changed = [...new FormData(form)]
        .filter(([field, text]) => text !== stored(field))
        .map(([field, now]) => [field, { was: stored(field), now }]);
      if (typed.keep(changed.length > 0 ? JSON.stringify(Object.fromEntries(changed)) : "")) markFieldsSaved(form);
    },
    forget(): void {
      typed.keep("");
      markFieldsSaved(form);
    },
  };
}
