import { jsonCopy, sameJson } from "../../kit/json";
import { isRecord, recordOf, recordsOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { DOCUMENTS, FIELDS_OF } from "./save-plan";
import type { MemoryRecord, StoryState } from "./story-data";
import { readStory } from "./story-state";

/** What members can change, and so may have changed without having saved it yet. */
export const WRITABLE: readonly (keyof StoryState)[] = [
  "title",
  "persona",
  "memories",
  ...DOCUMENTS.flatMap((type) => FIELDS_OF[type]),
];

/**
 * Changes that the server hasn't confirmed yet. They are kept on the device for each RP, so that they outlast the page; only the
 * RP's own member can open them again.
 */
export interface UnsavedWork {
  /** The changed fields as the server last confirmed them, and as the member has them. */
  base: Partial<StoryState>;
  mine: Partial<StoryState>;
  /** New memories that may be stored, as they were sent. */
  sent: MemoryRecord[];
}

export interface UnsavedWorks {
  read(rpId: string): UnsavedWork;
  /** Answers whether nothing would be lost with the page. */
  keep(rpId: string, work: UnsavedWork): boolean;
}

export function unsavedWorksIn(device: Store): UnsavedWorks {
  /** What another tab keeps of the same RP is none of this one's business, unless this one has something to say. */
  const known = new Map<string, string>();
  return {
    read(rpId) {
      const work = readJson(device, keyOf(rpId), readWork);
      known.set(rpId, JSON.stringify(work));
      return work;
    },
    keep(rpId, work) {
      const text = JSON.stringify(work);
      if (text === (known.get(rpId) ?? NOTHING)) return true;
      const isKept = text === NOTHING ? device.remove(keyOf(rpId)) : writeJson(device, keyOf(rpId), work);
      if (isKept) known.set(rpId, text);
      return isKept;
    },
  };
}

const keyOf = (rpId: string): string => `rerozora.unsaved.${rpId}`;

export function unsavedIn(synced: StoryState, data: StoryState, sent: Iterable<MemoryRecord>): UnsavedWork {
  const changed = WRITABLE.filter((field) => !sameJson(synced[field], data[field]));
  const of = (state: StoryState) => Object.fromEntries(changed.map((field) => [field, state[field]]));
  return jsonCopy({ base: of(synced), mine: of(data), sent: [...sent] });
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
  return { base: of(base), mine: of(mine), sent: recordsOf(work.sent) as MemoryRecord[] };
}

const isAlike = (value: unknown, usual: unknown): boolean =>
  typeof value === typeof usual && Array.isArray(value) === Array.isArray(usual) && isRecord(value) === isRecord(usual);

const NOTHING = JSON.stringify(readWork(null));
