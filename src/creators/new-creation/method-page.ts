import { pageAddress } from "../../kit/address";
import { pageDialog } from "../../kit/page-dialog";
import { findPublished } from "../../kit/publish";
import type { ChoiceTexts } from "../shared/method-choice";
import type { CreationKind } from "../shared/methods";
import { openCreator } from "./open-creator";

export interface CreationEntry {
  kind: CreationKind;
  texts: ChoiceTexts;
  /** Puts the current draft aside for a new one. Returns false when the device has no room: then nothing opens. */
  begin(): boolean;
  /** The page that Back opens when the tab has no history. */
  before: string;
}

/** The first page of every new creation, with the choice between the two ways to write it. */
export function methodPage({ kind, texts, begin, before }: CreationEntry): void {
  const place = document.querySelector(`.${kind}-method-choices`);
  const dialog = pageDialog();
  findPublished("RerozoraPersonaSelection")?.mount(place, {
    texts,
    onSelect(mode) {
      openCreator(kind, mode, { makeRoom: begin, dialog });
    },
    onBack() {
      if (history.length > 1) history.back();
      else location.assign(pageAddress(before));
    },
  });
}
