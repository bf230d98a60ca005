import { nextVersion } from "../../backend/cloud-sync/versions";
import { SCENARIO_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { shelveWaitingDrafts } from "../../backend/waiting-drafts";
import { newId } from "../../kit/ids";
import { sameJson } from "../../kit/json";
import { type Fields, parseJson, recordOf, recordsOf, textOf, wordOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { type DraftDesk, draftDesk } from "../drafts/draft-desk";
import { type KeptDraft, keptRecord } from "../shared/kept-draft";
import type { Method } from "../shared/methods";
import { storedRow } from "../shared/private-save";
import { titleNow } from "../shared/renamed";
import { hasSameWords } from "../shared/same-words";
import { draftOfStored, isWhole, simpleFacts, wholeFacts, withFacts } from "./forms";
import { readChanged, readScenario, type Scenario, withProfile } from "./record";
import { sheetsOn } from "./sheets";

/*
 * The scenario that is being written lies in two records, one for each form. Everybody else sees one scenario, with the
 * latest of what the two have in common.
 */
const [SIMPLE_KEY, WHOLE_KEY, PICTURE_KEY] = SCENARIO_DRAFT_KEYS;
export const SIMPLE_ASIDE_KEY = "rerozora.scenario.simple.drafts.v1";
export const WHOLE_ASIDE_KEY = "rerozora.scenario.advanced.drafts.v1";
export const SCENARIOS_KEY = "rerozora-scenarios";

const read = (device: Store, key: string): Fields => readJson(device, key, recordOf);

const named = (record: Fields): Fields => withFacts(record, isWhole(record) ? wholeFacts(record) : simpleFacts(record));

export const scenarioRecord = (device: Store): Fields => latestOf(read(device, SIMPLE_KEY), read(device, WHOLE_KEY));

/** The record of the fuller form there is, with the latest facts. */
function latestOf(simple: Fields, whole: Fields): Fields {
  if (!isBegun(whole)) return withFacts(simple, simpleFacts(simple));
  const isOutdated = whole.id === simple.id && textOf(simple.updatedAt) > textOf(whole.updatedAt);
  if (!isOutdated) return withFacts(whole, wholeFacts(whole));
  const { updatedAt, over, image, localPicture } = simple;
  return { ...withFacts(whole, simpleFacts(simple)), updatedAt, over, image, localPicture };
}

/** A cast alone is left of an older version, which noted it before anything was written. */
const isBegun = (record: Fields): boolean => Object.keys(record).some((name) => name !== "carry");

const hasScenario = (device: Store): boolean => [SIMPLE_KEY, WHOLE_KEY].some((key) => isBegun(read(device, key)));

/** Which scenario is being written. Another tab, or My Drafts, may have put another one in its place. */
export const scenarioOnDesk = (device: Store): string => wordOf(scenarioRecord(device).id);

export const scenarioNow = (device: Store): Scenario => readScenario(scenarioRecord(device));

/**
 * The draft as one of the two forms changes it: the simple one leaves the steps as they are. `otherwise` is what it
 * begins with on a device that has none.
 */
export const scenarioDraft = (device: Store, form: Method, otherwise?: Fields): KeptDraft<Scenario> =>
  keptRecord(device, readChanged, {
    now: () => (otherwise && !hasScenario(device) ? readScenario(otherwise) : scenarioNow(device)),
    write(scenario) {
      const before = scenarioRecord(device);
      const changed = readChanged(withFacts(scenario, wholeFacts(scenario)));
      const written = withProfile(changed, sheetsOn(device), readScenario(before));
      // What says the same is the same version.
      const isSame = scenario.updatedAt && isSameScenario(written, before);
      const { updatedAt, over } = before;
      const version = isSame ? { updatedAt, over } : nextVersion({ updatedAt: scenario.updatedAt, over });
      const record = { ...written, id: scenario.id || freshId(), ...version };
      // What the simple form doesn't ask for could once lie in its record, and both could be without an id.
      const isStep = form === "advanced" || (isWhole(before) && !read(device, WHOLE_KEY).id);
      if (isStep && !writeJson(device, WHOLE_KEY, record)) return false;
      return writeSimple(device, record) || isStep;
    },
    discard: () => void putDown(device, null),
  });

function writeSimple(device: Store, record: Fields): boolean {
  const { id, title, description, summary, opening, rating, cast, carry, updatedAt } = record;
  const { extras } = recordOf(carry);
  const simple = { id, title, description, summary, opening, rating, cast, carry, extras, updatedAt };
  const besides = Object.entries(record).filter(
    ([name, value]) => !OF_STEPS.has(name) && !sameJson(value, UNSAID[name]),
  );
  return writeJson(device, SIMPLE_KEY, { ...Object.fromEntries(besides), ...simple });
}

/**
 * These lie in the record of the six steps alone. Whatever else was said of a scenario, such as its genre, is in both.
 */
const OF_STEPS = new Set([
  ...["saved", "premise", "castSetup", "worldSetup", "timelineSetup", "sceneSetup", "reviewSetup", "profile"],
]);
const UNSAID: Fields = readScenario({});

function putDown(device: Store, draft: Fields | null): boolean {
  if (!draft) return device.remove(SIMPLE_KEY) && device.remove(WHOLE_KEY);
  const record = named(draft);
  if (!isWhole(record)) return device.remove(WHOLE_KEY) && writeSimple(device, record);
  return writeJson(device, WHOLE_KEY, record) && writeSimple(device, record);
}

/** All scenarios that are being written on this device. */
export const scenarioDesk = (device: Store): DraftDesk => {
  const desk = plainDesk(device);
  return { ...desk, saveCopy: () => desk.saveCopy() && noteSaved(device) };
};

/** Whoever goes on to the next step finds the scenario among the saved drafts too. */
export const fileScenario = (device: Store): boolean => plainDesk(device).saveCopy();

/** The next change takes the note away. */
const noteSaved = (device: Store): boolean =>
  writeJson(device, SIMPLE_KEY, { ...read(device, SIMPLE_KEY), saved: true });

const plainDesk = (device: Store): DraftDesk =>
  draftDesk(
    device,
    {
      current: [SIMPLE_KEY, WHOLE_KEY],
      picture: PICTURE_KEY,
      saved: [{ key: WHOLE_ASIDE_KEY, accepts: isWhole }, { key: SIMPLE_ASIDE_KEY }],
    },
    {
      now: () => scenarioRecord(device),
      write: (draft) => putDown(device, draft),
      isEmpty,
      hasSameWords: isSameScenario,
      rows: () => scenariosOf(device),
      draftOf: draftOfStored,
      freshId,
    },
  );

/** What a draft holds besides its words. The first three stand in it under another name too. */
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
  hasSameWords(readScenario(named(one)), readScenario(named(other)), NOTES);

/** Nothing but a cast is soon chosen again. */
const isEmpty = (draft: Fields, picture: string): boolean =>
  !picture && isSameScenario(withFacts(draft, { ...wholeFacts(named(draft)), cast: [] }), {});

const scenariosOf = (device: Store): Fields[] => readJson(device, SCENARIOS_KEY, recordsOf);

export const storedScenario = (device: Store, draft: Fields): Fields | undefined =>
  storedRow(scenariosOf(device), draft);

/**
 * Whoever creates a scenario goes on with the one that they were writing, unless it was saved: to the account, or as a
 * draft. False when the device has no room to put that aside.
 */
export const beginScenario = (device: Store): boolean =>
  storedScenario(device, scenarioRecord(device)) || read(device, SIMPLE_KEY).saved === true
    ? scenarioDesk(device).open(null)
    : true;

/** Whether something of a saved scenario was changed and not saved yet, be it only its name in My Drafts. */
export function isChangedSinceSaved(device: Store, row: Fields): boolean {
  const { title = row.title } = recordOf(row.creatorDraft);
  return titleNow(title, row) !== title || scenarioDesk(device).unsavedDraftOf(row) !== undefined;
}

/** Puts a scenario of the device's list on the desk, for both forms. False when the device has no room. */
export const editStoredScenario = (device: Store, row: Fields): boolean => scenarioDesk(device).edit(row);

/** Older versions could leave two scenarios in the two records. */
const areTwo = (simple: Fields, whole: Fields): boolean =>
  isBegun(simple) && isBegun(whole) && (simple.id || "") !== (whole.id || "");

/** Whatever the page doesn't show goes among the saved drafts. */
export function partScenarios(device: Store, shown: Method): void {
  const [simple, whole] = [read(device, SIMPLE_KEY), read(device, WHOLE_KEY)];
  if (areTwo(simple, whole)) {
    const [kept, other] = shown === "simple" ? [simple, whole] : [whole, simple];
    if (scenarioDesk(device).addDraft(other, "")) putDown(device, kept);
  }
  takeWaitingScenarios(device);
}

/** When a scenario's draft had to make room for another one, at sign-in for example, this puts it into My Drafts. */
export function takeWaitingScenarios(device: Store): void {
  const { addDraft } = scenarioDesk(device);
  shelveWaitingDrafts(device, SIMPLE_KEY, (values) => {
    const [lines, steps] = [recordOf(parseJson(values[SIMPLE_KEY])), recordOf(parseJson(values[WHOLE_KEY]))];
    const isParted = !areTwo(lines, steps) || addDraft(lines, "");
    return isParted && addDraft(latestOf(lines, steps), textOf(values[PICTURE_KEY]));
  });
}
