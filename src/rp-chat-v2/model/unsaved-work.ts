import { newId } from "../../kit/ids";
import { jsonCopy, sameJson } from "../../kit/json";
import { type Fields, isRecord, recordOf, textOf } from "../../kit/read";
import { readJson, type Store } from "../../kit/storage";
import type { SentMemory } from "./memories";
import { rebase } from "./rebase";
import { identified } from "./rows";
import { DOCUMENTS, FIELDS_OF } from "./save-plan";
import type { StoryState } from "./story-data";
import { readStory } from "./story-state";

/** What members can change, and so may have changed without having saved it yet. */
export const WRITABLE: readonly (keyof StoryState)[] = [
  "title",
  "persona",
  "memories",
  ...DOCUMENTS.flatMap((type) => FIELDS_OF[type]),
];

/** Changes that the server hasn't confirmed yet. */
export interface UnsavedWork {
  /** The changed fields as the server last confirmed them, and as the member has them. */
  base: Partial<StoryState>;
  mine: Partial<StoryState>;
  /** New memories that may be stored, as they were sent. */
  sent: SentMemory[];
}

const NOTHING: UnsavedWork = { base: {}, mine: {}, sent: [] };
const NOTHING_KEPT = JSON.stringify(NOTHING);

export interface UnsavedWorks {
  /** What this member's other pages could not save of the RP. From now on it is this page's to save. */
  takeUp(rpId: string): UnsavedWork;
  /** Answers whether nothing would be lost with the page. */
  keep(rpId: string, work: UnsavedWork): boolean;
}

/**
 * On the device, so that it outlasts the page. Each page keeps its own, under its member's name: tabs don't overwrite
 * one another, and whoever signs in next finds nothing.
 */
export function unsavedWorksIn(device: Store, member: () => string): UnsavedWorks {
  const page = newId();
  const placesOf = (rpId: string) => `rerozora.unsaved.${member()}.${rpId}.`;
  /** What was kept once and is gone from the device has been taken up by another page. */
  const known = new Map<string, string>();

  function keep(rpId: string, work: UnsavedWork): boolean {
    const place = placesOf(rpId) + page;
    const text = JSON.stringify(work);
    if (text === (known.get(rpId) ?? NOTHING_KEPT)) return true;
    const isKept = text === NOTHING_KEPT ? device.remove(place) : device.write(place, text);
    if (isKept) known.set(rpId, text);
    return isKept;
  }

  return {
    keep,
    takeUp(rpId) {
      const places = device.keys().filter((key) => key.startsWith(placesOf(rpId)));
      const work = places.map((place) => readJson(device, place, readWork)).reduce(together, NOTHING);
      for (const place of places) device.remove(place);
      known.delete(rpId);
      keep(rpId, work);
      return work;
    },
  };
}

const together = (one: UnsavedWork, other: UnsavedWork): UnsavedWork => ({
  base: { ...other.base, ...one.base },
  mine: rebase(other.base, other.mine, one.mine),
  sent: [...one.sent, ...other.sent],
});

export function unsavedIn(synced: StoryState, data: StoryState, sent: Iterable<SentMemory>): UnsavedWork {
  const changed = WRITABLE.filter((field) => !sameJson(synced[field], data[field]));
  const of = (state: StoryState) => Object.fromEntries(changed.map((field) => [field, state[field]]));
  return jsonCopy({ base: of(synced), mine: of(data), sent: [...sent].map(readSent) });
}

export const hasChanges = ({ mine }: UnsavedWork): boolean => Object.keys(mine).length > 0;

/** A field that an earlier version of the app kept in another form is left out. */
function readWork(value: unknown): UnsavedWork {
  const work = recordOf(value);
  const [base, mine] = [recordOf(work.base), recordOf(work.mine)];
  const usual = readStory({});
  const kept = WRITABLE.filter((field) => [base, mine].every((state) => isAlike(state[field], usual[field])));
  const of = (state: object) =>
    Object.fromEntries(Object.entries(state).filter(([name]) => kept.some((field) => field === name)));
  return { base: of(base), mine: of(mine), sent: identified(work.sent).map(readSent) };
}

const readSent = ({ id, title, text }: Fields & { id: string }): SentMemory => ({
  id,
  title: textOf(title),
  text: textOf(text),
});

const isAlike = (value: unknown, usual: unknown): boolean =>
  typeof value === typeof usual && Array.isArray(value) === Array.isArray(usual) && isRecord(value) === isRecord(usual);
