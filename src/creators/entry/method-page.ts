import { pageAddress } from "../../kit/address";
import { html } from "../../kit/html";
import { pageDialog } from "../../kit/page-dialog";
import { partner } from "../../kit/publish";
import type { ChoiceWords } from "../shared/method-choice";

export interface CreationEntry {
  kind: "character" | "scenario";
  words: ChoiceWords;
  /** Clears the desk for something new. False when the device has no room for what lies there: nothing opens then. */
  begin(): boolean;
  /** Leads back where the tab has seen no other page. */
  before: string;
}

/** The page on which every new creation begins: the two ways to write it. */
export function methodPage({ kind, words, begin, before }: CreationEntry): void {
  const place = document.querySelector(`.${kind}-method-choices`);
  const dialog = pageDialog();
  partner("RerozoraPersonaSelection")?.mount(place, {
    words,
    onSelect(mode) {
      if (begin()) location.assign(pageAddress(`creators/${kind}/${mode === "simple" ? "simple" : "identity"}`));
      else {
        dialog.show(
          "Storage unavailable",
          html`<p>The ${kind} that you were writing could not be put aside on this device. Free some storage and try again.</p>`,
        );
      }
    },
    onBack() {
      if (history.length > 1) history.back();
      else location.assign(pageAddress(before));
    },
  });
}
