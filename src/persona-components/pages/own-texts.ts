/*
 * Ties the two text areas of a persona's page to the persona and to a draft in the tab's store.
 * Each input keeps the draft, and a successful save hands the text to the page's `change` and
 * empties the draft. The returned function refreshes both areas, a kept draft going before the
 * stored text.
 */
import { OWNER_KEY } from "../../backend/transport/account-data";
import { keepTyped, TYPED_FORMS } from "../../backend/transport/typed-words";
import type { LocalPersona } from "../../device/personas";
import { nothingUnsaved } from "../../infrastructure/typed-work";
import { partOf } from "../../kit/part-of";
import { textOf } from "../../kit/read";
import { deviceStore, tabStore } from "../../kit/storage";
import { fits } from "../../kit/whole-texts";
import { type Change, write } from "../store/changes";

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
  /** Whether it was kept. */
  change(wanted: Change): boolean;
  tell(text: string): void;
}

/**
 * What members write on a persona's page itself. Typed and not yet saved, it stays with the tab. Answers how to show the
 * texts again.
 */
export function ownTexts(body: HTMLElement, { persona, change, tell }: Page): () => void {
  const shows = TEXTS.map(({ field, input, save, done }) => {
    const area = partOf<HTMLTextAreaElement>(body, input);
    const stored = () => textOf(persona()?.[field]);
    const keep = (text: string) =>
      keepTyped(tabStore, deviceStore.read(OWNER_KEY) ?? "", placeOf(persona(), field), text);
    // Once set, `show` leaves the area alone, so a refresh of the page can't replace words in the
    // middle of typing. A successful save clears it again.
    let isTyped = false;
    const show = () => {
      if (!isTyped) area.value = tabStore.read(placeOf(persona(), field)) ?? stored();
    };
    area.addEventListener("input", () => {
      isTyped = true;
      if (keep(area.value === stored() ? "" : area.value)) nothingUnsaved(body);
    });
    partOf(body, save).addEventListener("click", () => {
      const shown = persona();
      // The order matters: a missing persona, a text that doesn't fit or a change that wasn't kept
      // ends here, with the draft and the typed text still in place.
      if (!shown || !fits(area) || !change(write(shown.id, field, area.value))) return;
      isTyped = false;
      keep("");
      tell(done);
    });
    return show;
  });
  return () => {
    for (const show of shows) show();
  };
}

const placeOf = (persona: LocalPersona | undefined, field: string): string =>
  `${TYPED_FORMS}persona.${persona?.id}.${field}`;
