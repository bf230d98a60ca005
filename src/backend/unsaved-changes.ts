import { parseJson, recordOf, textOf } from "../kit/read";
import { nothingUnsaved } from "../kit/typed-work";
import { typedText } from "./typed-text";

/**
 * What was changed in a form over `record` and not saved stays in this tab, until something else is stored
 * in its place.
 */
export function unsavedChanges(name: string, form: HTMLFormElement, record: object) {
  const typed = typedText(name);
  const stored = (field: string) => textOf(recordOf(record)[field]);

  return {
    /** Returns whether there were any. */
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
      if (typed.keep(changed.length > 0 ? JSON.stringify(Object.fromEntries(changed)) : "")) nothingUnsaved(form);
    },
    forget(): void {
      typed.keep("");
      nothingUnsaved(form);
    },
  };
}
