import { OWNER_KEY } from "../../backend/transport/account-data";
import { keepTyped, TYPED_FORMS } from "../../backend/transport/typed-texts";
import type { LocalPersona } from "../../device/personas";
import { joinTexts } from "../../kit/composer-draft";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import { partOf } from "../../kit/part-of";
import { textOf } from "../../kit/read";
import { deviceStore, tabStore } from "../../kit/storage";
import { fits } from "../../kit/text-limits";
import { type Change, writeText } from "../store/changes";

const TEXTS = [
  {
    field: "preferences",
    input: "#preference-input",
    save: "#save-preferences",
    done: "Preferences saved on this device.",
  },
  { field: "notes", input: "#notes-input", save: "#save-notes", done: "Notes saved on this device." },
] as const;

interface Page {
  persona(): LocalPersona | undefined;
  /** Returns whether the device had room for the change. */
  change(wanted: Change): boolean;
  showStatus(text: string, state?: "done" | "failed"): void;
}

/**
 * The texts that members write on a persona's page itself. What is typed but not saved stays in the tab. Returns a
 * function that shows the texts again.
 */
export function ownTexts(body: HTMLElement, { persona, change, showStatus }: Page): () => void {
  const shows = TEXTS.map(({ field, input, save, done }) => {
    const area = partOf<HTMLTextAreaElement>(body, input);
    const stored = () => textOf(persona()?.[field]);
    const key = () => typedTextKey(persona(), field);
    const keyOfBefore = () => `${key()}.before`;
    /**
     * The text that was stored when the member began to type. It is kept with what they typed, since the page may be
     * reloaded for newer data.
     */
    let before: string | null = null;
    function keep(text: string): boolean {
      const member = deviceStore.read(OWNER_KEY) ?? "";
      const isKept = keepTyped(tabStore, member, key(), text);
      return keepTyped(tabStore, member, keyOfBefore(), text && (before ?? "")) && isKept;
    }
    function show(): void {
      if (before !== null) return;
      const typed = tabStore.read(key());
      if (typed !== null) before = tabStore.read(keyOfBefore()) ?? "";
      area.value = typed ?? stored();
    }
    area.addEventListener("input", () => {
      before ??= stored();
      if (keep(area.value === stored() ? "" : area.value)) markFieldsSaved(body);
    });
    partOf(body, save).addEventListener("click", () => {
      const shown = persona();
      const now = stored();
      if (before !== null && now !== before && !area.value.includes(now)) {
        before = now;
        area.value = joinTexts(now, area.value);
        keep(area.value);
        return showStatus(WRITTEN_ELSEWHERE, "failed");
      }
      if (!shown || !fits(area) || !change(writeText(shown.id, field, area.value))) return;
      before = null;
      keep("");
      showStatus(done);
    });
    return show;
  });
  return () => {
    for (const show of shows) show();
  };
}

const WRITTEN_ELSEWHERE =
  "This was changed elsewhere while you were writing. Both versions are now in the field: edit the text, then save it.";

const typedTextKey = (persona: LocalPersona | undefined, field: string): string =>
  `${TYPED_FORMS}persona.${persona?.id}.${field}`;
