import { isBasedOn } from "../../backend/cloud-sync/versions";
import { characterDesk, characterNow } from "../../creators/character/draft";
import { savePendingCharacters } from "../../creators/character/pending";
import { savePendingScenarios, scenarioDesk, scenarioRecord } from "../../creators/scenario/draft";
import { isAdvanced } from "../../creators/scenario/forms";
import { firstPage } from "../../creators/shared/methods";
import { isRecord } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { type DraftEntry, draftEntries, isFromCreator } from "./draft-entries";
import type { DraftAddress } from "./open-scenario";

const CREATORS = {
  character: {
    desk: characterDesk,
    now: characterNow,
    isAdvanced: ({ fields }: DraftEntry["row"]) => isRecord(fields),
  },
  scenario: { desk: scenarioDesk, now: scenarioRecord, isAdvanced },
};

/** Saves the creators' current drafts to My Drafts, and also pending drafts. */
export function saveCreatorDrafts(device: Store): void {
  savePendingCharacters(device);
  savePendingScenarios(device);
  for (const { desk } of Object.values(CREATORS)) {
    const { catchUp, saveIfChanged } = desk(device);
    catchUp();
    saveIfChanged();
  }
}

/**
 * Lists all drafts on the device, each of them once and with its picture, which the creators store apart from the text.
 */
export function listAllDrafts(device: Store): DraftEntry[] {
  const saved = { character: characterDesk(device).savedDrafts(), scenario: scenarioDesk(device).savedDrafts() };
  const entries = draftEntries(device);
  const edits = new Set(entries.filter(({ source }) => isFromCreator(source)).map(({ row }) => row.id));
  return entries.flatMap((entry) => {
    // If the member is editing something that they have saved, only the edit is listed.
    if (!isFromCreator(entry.source) && edits.has(entry.row.id)) return [];
    const own = saved[entry.type].find(({ draft }) => draft.id === entry.row.id);
    return own ? { ...entry, picture: own.picture } : entry;
  });
}

/**
 * Opens a draft in its creator. If it is open there already, its newest text is kept. Returns null if the device has no
 * room.
 */
export function openCreatorDraft(device: Store, { type, row }: DraftEntry): DraftAddress | null {
  const creator = CREATORS[type];
  const desk = creator.desk(device);
  const found = desk.savedDrafts().find(({ draft }) => draft.id === row.id);
  const now = creator.now(device);
  // Drafts from different devices may have the same short number.
  const isCurrent = now.id === row.id && (!found || isBasedOn(now, found.draft));
  const isOpen = isCurrent || (found !== undefined && desk.open(found.draft));
  return isOpen ? { page: firstPage(type, creator.isAdvanced(creator.now(device)) ? "advanced" : "simple") } : null;
}
