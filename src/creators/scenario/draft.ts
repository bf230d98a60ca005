import { isKeptScenario, keptScenariosIn, withKeptScenarios } from "../../backend/cloud-sync/kept-scenarios";
import { isSeparateCopy, nextVersion, writtenAt } from "../../backend/cloud-sync/versions";
import { OLDER_NOTES } from "../../backend/cloud-sync/words";
import { savePendingDrafts } from "../../backend/pending-drafts";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { SCENARIO_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { newId } from "../../kit/ids";
import { sameJson } from "../../kit/json";
import { type Fields, looseTextOf, parseJson, recordOf, recordsOf, textOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { type DraftDesk, draftDesk } from "../drafts/draft-desk";
import { updateOlderDrafts } from "../drafts/older-drafts";
import { type CurrentDraft, currentDraftIn } from "../shared/current-draft";
import type { Method } from "../shared/methods";
import { storedRow } from "../shared/private-save";
import { currentTitle } from "../shared/renamed";
import { hasSameWords } from "../shared/same-words";
import { advancedFormFields, draftOfStored, isAdvanced, simpleFormFields, withSharedFields } from "./forms";
import { readChanged, readScenario, type Scenario, withProfile } from "./record";
import { sheetsOnDevice } from "./sheets";

/*
 * The current scenario draft is stored in two records: one for the simple form and one for the six steps. This module
 * joins them, so other code sees one draft with the latest text from both.
 */
const [SIMPLE_KEY, ADVANCED_KEY, PICTURE_KEY] = SCENARIO_DRAFT_KEYS;
export const SAVED_SIMPLE_KEY = "rerozora.scenario.simple.drafts.v1";
export const SAVED_ADVANCED_KEY = "rerozora.scenario.advanced.drafts.v1";
export const SCENARIOS_KEY = "rerozora-scenarios";

const read = (device: Store, key: string): Fields => readJson(device, key, recordOf);

const withBothNames = (record: Fields): Fields =>
  withSharedFields(record, isAdvanced(record) ? advancedFormFields(record) : simpleFormFields(record));

export const scenarioRecord = (device: Store): Fields => latestOf(read(device, SIMPLE_KEY), read(device, ADVANCED_KEY));

/** Returns the record of the six steps if there is one, with the latest text from both. */
function latestOf(simple: Fields, advanced: Fields): Fields {
  if (!isBegun(advanced)) return withSharedFields(simple, simpleFormFields(simple));
  const isOutdated = advanced.id === simple.id && textOf(simple.updatedAt) > textOf(advanced.updatedAt);
  if (!isOutdated) return withSharedFields(advanced, advancedFormFields(advanced));
  const version = ["updatedAt", "over", "image", "localPicture", ...OLDER_NOTES].map((name) => [name, simple[name]]);
  return { ...withSharedFields(advanced, simpleFormFields(simple)), ...Object.fromEntries(version) };
}

/** Older versions of the app stored a record that had only a cast before anything was written. */
const isBegun = (record: Fields): boolean => Object.keys(record).some((name) => name !== "carry");

const hasScenario = (device: Store): boolean => [SIMPLE_KEY, ADVANCED_KEY].some((key) => isBegun(read(device, key)));

/** Returns the id of the current draft. Another tab may have opened a different one. */
export const currentScenarioId = (device: Store): string => looseTextOf(scenarioRecord(device).id);

export const scenarioNow = (device: Store): Scenario => readScenario(scenarioRecord(device));

/**
 * The current draft, for one of the two forms. The simple form doesn't change what was written in the steps. Without a
 * draft on this device, the form begins with `otherwise`.
 */
export const scenarioDraft = (device: Store, form: Method, otherwise?: Fields): CurrentDraft<Scenario> =>
  currentDraftIn(device, readChanged, {
    now: () => (otherwise && !hasScenario(device) ? readScenario(otherwise) : scenarioNow(device)),
    write(scenario) {
      if (!separateRecords(device, form)) return false;
      const before = scenarioRecord(device);
      const changed = readChanged(withSharedFields(scenario, advancedFormFields(scenario)));
      const written = withProfile(changed, sheetsOnDevice(device), readScenario(before));
      // A draft with the same text stays the same version.
      const now = { updatedAt: writtenAt(before), over: before.over };
      const version = now.updatedAt && isSameScenario(written, before) ? now : nextVersion(now);
      const record = { ...written, id: scenario.id || freshId(), ...version };
      // Older versions of the app could store text of the steps in the simple record, and records without an id.
      const hasSteps = form === "advanced" || (isAdvanced(before) && !read(device, ADVANCED_KEY).id);
      if (hasSteps && !writeJson(device, ADVANCED_KEY, record)) return false;
      return writeSimple(device, record) || hasSteps;
    },
    discard: () => void writeRecords(device, null),
  });

function writeSimple(device: Store, record: Fields): boolean {
  const { id, title, description, summary, opening, rating, cast, carry, updatedAt } = record;
  const { extras } = recordOf(carry);
  const simple = { id, title, description, summary, opening, rating, cast, carry, extras, updatedAt };
  const others = Object.entries(record).filter(
    ([name, value]) => !ONLY_IN_STEPS.has(name) && !sameJson(value, EMPTY[name]),
  );
  return writeJson(device, SIMPLE_KEY, { ...Object.fromEntries(others), ...simple });
}

/** Fields that only the record of the six steps has. Both records have all others, such as the genre. */
const ONLY_IN_STEPS = new Set([
  ...["saved", "premise", "castSetup", "worldSetup", "timelineSetup", "sceneSetup", "reviewSetup", "profile"],
]);
const EMPTY: Fields = readScenario({});

function writeRecords(device: Store, draft: Fields | null): boolean {
  if (!draft) return device.remove(SIMPLE_KEY) && device.remove(ADVANCED_KEY);
  const record = withBothNames(draft);
  if (!isAdvanced(record)) return device.remove(ADVANCED_KEY) && writeSimple(device, record);
  return writeJson(device, ADVANCED_KEY, record) && writeSimple(device, record);
}

/** The current scenario draft and the saved ones. */
export const scenarioDesk = (device: Store): DraftDesk => {
  separateRecords(device, "advanced");
  updateOlderDrafts(...deskParts(device));
  const desk = basicDesk(device);
  return { ...desk, saveCopy: () => desk.saveCopy() && noteSaved(device) };
};

/** Saves a copy to My Drafts when the member goes on to the next step. */
export const saveScenarioCopy = (device: Store): boolean => basicDesk(device).saveCopy();

/** Notes that the member has saved the draft. The next change removes the note. */
const noteSaved = (device: Store): boolean =>
  writeJson(device, SIMPLE_KEY, { ...read(device, SIMPLE_KEY), saved: true });

const basicDesk = (device: Store): DraftDesk => draftDesk(...deskParts(device));

const deskParts = (device: Store): Parameters<typeof draftDesk> => [
  device,
  {
    current: [SIMPLE_KEY, ADVANCED_KEY],
    picture: PICTURE_KEY,
    saved: [
      { key: SAVED_ADVANCED_KEY, accepts: (draft) => isAdvanced(draft) && !isSynced(device, draft) },
      { key: SAVED_SIMPLE_KEY, accepts: (draft) => !isSynced(device, draft) },
      { key: SCENARIOS_KEY, read: keptScenariosIn, write: withKeptScenarios },
    ],
  },
  {
    now: () => scenarioRecord(device),
    write: (draft) => separateRecords(device, "advanced") && writeRecords(device, draft),
    isEmpty,
    hasSameWords: isSameScenario,
    rows: () => scenariosOf(device),
    draftOf: draftOfStored,
    freshId,
  },
];

/** Whether a saved draft is for all of the member's devices (`kept-scenarios.ts`). A visitor has only this one. */
const isSynced = (device: Store, draft: Fields): boolean => isSeparateCopy(draft) && Boolean(device.read(OWNER_KEY));

/** Fields that aren't compared: the member hasn't written them, or the draft has them under another name, too. */
const NOTES = [
  "description",
  "cast",
  "opening",
  "extras",
  "id",
  "updatedAt",
  "saved",
  "profile",
  "over",
  "image",
  "localPicture",
];

export const freshId = (): string => `local-${newId()}`;

const isSameScenario = (one: Fields, other: Fields): boolean =>
  hasSameWords(readScenario(withBothNames(one)), readScenario(withBothNames(other)), NOTES);

/** A draft that has only a cast counts as empty, since a cast is quickly chosen again. */
const isEmpty = (draft: Fields, picture: string): boolean =>
  !picture && isSameScenario(withSharedFields(draft, { ...advancedFormFields(withBothNames(draft)), cast: [] }), {});

const scenariosOf = (device: Store): Fields[] =>
  readJson(device, SCENARIOS_KEY, recordsOf).filter((row) => !isKeptScenario(row));

export const storedScenario = (device: Store, draft: Fields): Fields | undefined =>
  storedRow(scenariosOf(device), draft);

/**
 * Begins a new scenario. A current draft that wasn't saved yet, neither to the account nor to My Drafts, stays open
 * instead. Returns false if the device has no room to keep the current draft.
 */
export const beginScenario = (device: Store): boolean =>
  storedScenario(device, scenarioRecord(device)) || read(device, SIMPLE_KEY).saved === true
    ? scenarioDesk(device).open(null)
    : true;

/** Whether a saved scenario has changes that aren't in the account yet, such as a new name from My Drafts. */
export function isChangedSinceSaved(device: Store, row: Fields): boolean {
  const { title = row.title } = recordOf(row.creatorDraft);
  return currentTitle(title, row) !== title || scenarioDesk(device).unsavedDraftOf(row) !== undefined;
}

/** Older versions of the app could leave two different scenarios in the two records. */
const areDifferent = (simple: Fields, advanced: Fields): boolean =>
  isBegun(simple) && isBegun(advanced) && (simple.id || "") !== (advanced.id || "");

/** Moves a second scenario that the page doesn't show to My Drafts, and also pending drafts. */
export function separateScenarios(device: Store, shown: Method): void {
  separateRecords(device, shown);
  savePendingScenarios(device);
}

/** Returns false if the device has no room. Nothing may be written then, since that would replace both scenarios. */
function separateRecords(device: Store, shown: Method): boolean {
  const [simple, advanced] = [read(device, SIMPLE_KEY), read(device, ADVANCED_KEY)];
  if (!areDifferent(simple, advanced)) return true;
  const [kept, other] = shown === "simple" ? [simple, advanced] : [advanced, simple];
  return basicDesk(device).addDraft(other, "") && writeRecords(device, kept);
}

/** When a scenario's draft had to make room for another one, at sign-in for example, this puts it into My Drafts. */
export function savePendingScenarios(device: Store): void {
  const { addDraft } = scenarioDesk(device);
  savePendingDrafts(device, SIMPLE_KEY, (values) => {
    const [simple, advanced] = [recordOf(parseJson(values[SIMPLE_KEY])), recordOf(parseJson(values[ADVANCED_KEY]))];
    const hasRoom = !areDifferent(simple, advanced) || addDraft(simple, "");
    return hasRoom && addDraft(latestOf(simple, advanced), textOf(values[PICTURE_KEY]));
  });
}
