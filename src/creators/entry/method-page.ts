import { pageAddress } from "../../kit/address";
import { pageDialog } from "../../kit/page-dialog";
import { partner } from "../../kit/publish";
import type { ChoiceWords } from "../shared/method-choice";
import type { CreationKind } from "../shared/methods";
import { openCreator } from "./open-creator";

export interface CreationEntry {
  kind: CreationKind;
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
      openCreator(kind, mode, { makeRoom: begin, dialog });
    },
    onBack() {
      if (history.length > 1) history.back();
      else location.assign(pageAddress(before));
    },
  });
}
