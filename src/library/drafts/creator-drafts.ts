import { characterDesk, characterNow } from "../../creators/character/draft";
import { takeWaitingCharacters } from "../../creators/character/waiting";
import { scenarioDesk, scenarioRecord } from "../../creators/scenario/draft";
import { isWhole } from "../../creators/scenario/forms";
import { firstPage } from "../../creators/shared/methods";
import { isRecord } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { type DraftEntry, draftEntries, isCreators } from "./draft-entries";
import type { Way } from "./open-scenario";

const CREATORS = {
  character: { desk: characterDesk, now: characterNow, isWhole: ({ fields }: DraftEntry["row"]) => isRecord(fields) },
  scenario: { desk: scenarioDesk, now: scenarioRecord, isWhole },
};

/** What is being written in a creator, or waits for it, is found among the drafts too. */
export function fileCreatorDrafts(device: Store): void {
  takeWaitingCharacters(device);
  for (const { desk } of Object.values(CREATORS)) desk(device).file();
}

/** Every draft on the device, once. The creators keep the pictures of theirs apart from the words. */
export function picturedDrafts(device: Store): DraftEntry[] {
  const aside = { character: characterDesk(device).aside(), scenario: scenarioDesk(device).aside() };
  const entries = draftEntries(device);
  const edits = new Set(entries.filter(({ source }) => isCreators(source)).map(({ row }) => row.id));
  return entries.flatMap((entry) => {
    // Whoever edits what they have saved goes on with the edit.
    if (!isCreators(entry.source) && edits.has(entry.row.id)) return [];
    const own = aside[entry.type].find(({ draft }) => draft.id === entry.row.id);
    return own ? { ...entry, picture: own.picture } : entry;
  });
}

/** Goes on with a creator's draft; whoever is in the middle of this very one finds their newest words. */
export function openCreatorDraft(device: Store, { type, row }: DraftEntry): Way | null {
  const creator = CREATORS[type];
  const desk = creator.desk(device);
  const found = desk.aside().find(({ draft }) => draft.id === row.id);
  const isOpen = creator.now(device).id === row.id || (found !== undefined && desk.open(found.draft, found.picture));
  return isOpen ? { page: firstPage(type, creator.isWhole(creator.now(device)) ? "advanced" : "simple") } : null;
}
