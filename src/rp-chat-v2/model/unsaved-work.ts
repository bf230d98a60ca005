import { unsavedKeyPrefix } from "../../device/unsaved-story";
import type { DurableStore } from "../../kit/durable-store";
import { newId } from "../../kit/ids";
import { jsonCopy, sameJson } from "../../kit/json";
import type { PageLocks } from "../../kit/page-locks";
import { type Fields, isRecord, recordOf, recordsOf, textOf, textsOf } from "../../kit/read";
import { areRows } from "../../kit/rebase";
import { readJson } from "../../kit/storage";
import type { OwnSave } from "./own-saves";
import { withDetailsApart } from "./persona";
import { withIds } from "./rows";
import type { StoryState } from "./story-data";
import { readStory, WRITABLE } from "./story-state";

/**
 * Keeps unsaved changes of an RP on this device, so that they aren't lost with the page.
 *
 * Each page writes them under a key of its own, made of the member, the RP and the page. So tabs don't overwrite one
 * another, and another member who signs in on this device never sees them. As long as a page is open, it saves its own
 * changes. Once it is closed, the next page that opens the RP takes them over and saves them.
 *
 * The story may have changed since, so that page has to merge. It needs to know what the story was like before the
 * changes (`base`), what the member has made of it (`mine`), and what was sent already and may have arrived (`saves`).
 */

/** What a page hasn't saved yet. Fields without a change are left out. */
export interface UnsavedWork {
  /** The fields as the service last confirmed them, and as the member has them. */
  base: Partial<StoryState>;
  mine: Partial<StoryState>;
  /** Saves that may be missing from the story: unanswered ones, and recent ones that could still be overwritten. */
  saves: readonly OwnSave[];
  /** The names of deleted rows that stay. The member still has to be told. */
  notDeleted: readonly string[];
}

const NOTHING: UnsavedWork = { base: {}, mine: {}, saves: [], notDeleted: [] };
const NOTHING_KEPT = JSON.stringify(NOTHING);

export interface UnsavedWorkStore {
  /** Finds the changes of the RP that this member's closed pages have left. Returns their keys on the device. */
  leftOver(rpId: string): Promise<string[]>;
  /** Takes the changes with these keys off the device. From now on this page has to save them, or keep them again. */
  takeOver(keys: readonly string[]): UnsavedWork[];
  /** Returns whether the device has them, so that nothing would be lost with the page. */
  keep(rpId: string, work: UnsavedWork): boolean;
}

export function unsavedWorkStore(device: DurableStore, pages: PageLocks, member: () => string): UnsavedWorkStore {
  const page = newId();
  const ownKey = (rpId: string) => unsavedKeyPrefix(member(), rpId) + page;
  const kept = new Map<string, { text: string; release: () => void }>();

  function clear(key: string): boolean {
    if (!device.remove(key)) return false;
    kept.get(key)?.release();
    kept.delete(key);
    return true;
  }

  function keep(rpId: string, work: UnsavedWork): boolean {
    const key = ownKey(rpId);
    const text = JSON.stringify(work);
    const before = kept.get(key);
    if (text === (before?.text ?? NOTHING_KEPT)) return true;
    if (text === NOTHING_KEPT) return clear(key);
    const release = before?.release ?? pages.hold(key);
    const isKept = device.write(key, text);
    if (isKept) kept.set(key, { text, release });
    else if (!before) release();
    return isKept;
  }

  return {
    keep,
    async leftOver(rpId) {
      await device.recovered?.();
      const keys = device.keys().filter((key) => key.startsWith(unsavedKeyPrefix(member(), rpId)));
      const own = ownKey(rpId);
      return [...keys.filter((key) => key === own), ...(await pages.unlocked(keys.filter((key) => key !== own)))];
    },
    takeOver(keys) {
      // Another tab that opened at the same moment may have taken them already.
      const left = keys.filter((key) => device.read(key) !== null);
      const works = left.map((key) => readJson(device, key, readWork));
      for (const key of left) clear(key);
      return works;
    },
  };
}

interface StoryVersions {
  synced: StoryState;
  data: StoryState;
  notDeleted: readonly string[];
}

/**
 * What has to be kept of a story: the fields in which its two versions differ, and the fields that one of the `saves`
 * has sent. Those are kept even if they are saved by now, since they may have to be sent again.
 */
export function unsavedIn({ synced, data, notDeleted }: StoryVersions, saves: readonly OwnSave[]): UnsavedWork {
  const stories = [synced, data, ...saves.flatMap(({ before, after }) => [before, after])];
  const versions = stories.map((story) => ({ story, kept: {} }));
  for (const name of WRITABLE) {
    const withField = versions.filter(({ story }) => name in story);
    const values = withField.map(({ story }) => story[name]);
    if (values.every((each) => sameJson(each, values[0]))) continue;
    const rest = withoutCommonRows(values);
    for (const [at, { kept }] of withField.entries()) Object.assign(kept, { [name]: rest[at] });
  }
  const [base = {}, mine = {}, ...sent] = versions.map(({ kept }) => kept);
  return jsonCopy({
    base,
    mine,
    saves: saves.map((save, at) => ({ ...save, before: sent[2 * at] ?? {}, after: sent[2 * at + 1] ?? {} })),
    notDeleted,
  });
}

/**
 * Leaves out the rows that are the same in all versions, since the device has little room. A merge needs only the
 * others: rows that it isn't given stay as the story has them.
 */
function withoutCommonRows(versions: readonly unknown[]): readonly unknown[] {
  if (versions.every(areRows)) {
    const [first = [], ...others] = versions.map((rows) => new Map(rows.map((row) => [row.id, row])));
    const common = new Set<string>();
    for (const [id, row] of first) if (others.every((rows) => sameJson(rows.get(id), row))) common.add(id);
    const rest = versions.map((rows) => rows.filter(({ id }) => !common.has(id)));
    // If no row differs, the order does, and takes the whole lists to tell.
    return rest.some((rows) => rows.length > 0) ? rest : versions;
  }
  if (!versions.every(isRecord) || !versions.every((each) => Object.values(each).every(areRows))) return versions;
  const names = [...new Set(versions.flatMap(Object.keys))].filter(
    (name) => !versions.every((each) => sameJson(each[name], versions[0]?.[name])),
  );
  const lists = names.map((name) => withoutCommonRows(versions.map((each) => each[name])));
  return versions.map((_version, at) => Object.fromEntries(names.map((name, place) => [name, lists[place]?.[at]])));
}

/** Reads what a page has kept. Fields that an earlier version of the app kept in another form are left out. */
function readWork(value: unknown): UnsavedWork {
  const work = recordOf(value);
  const base = withDetailsApart(recordOf(work.base));
  const mine = withDetailsApart(recordOf(work.mine), base);
  const saves = work.saves === undefined ? [sentBefore(work, base, mine)] : recordsOf(work.saves).map(readSave);
  const versions: Fields[] = [base, mine, ...saves.flatMap(({ before, after }) => [before, after])];
  const usual = readStory({});
  const kept = WRITABLE.filter((name) =>
    versions.every((story) => !(name in story) || isAlike(story[name], usual[name])),
  );
  const of = (story: Fields) =>
    Object.fromEntries(
      kept
        .filter((name) => name in story)
        .map((name) => [name, name === "relationships" ? withIds(story[name]) : story[name]]),
    );
  return {
    base: of(base),
    mine: of(mine),
    saves: saves.map((save) => ({ ...save, before: of(save.before), after: of(save.after) })),
    notDeleted: textsOf(work.notDeleted),
  };
}

const readSave = ({ before, after, type, names, at, counts }: Fields): OwnSave => ({
  before: recordOf(before),
  after: recordOf(after),
  type: textOf(type),
  names: textsOf(names),
  at: Number(at),
  counts: counts === true,
});

/**
 * An earlier version of the app didn't keep its saves. Any of its changes may have been sent, so they are read as one
 * save without an answer. `sent` has the texts that the member has changed again since they were sent.
 */
const sentBefore = ({ sent }: Fields, before: Fields, mine: Fields): OwnSave =>
  readSave({ before, after: { ...mine, ...withDetailsApart(recordOf(sent), mine) } });

const isAlike = (value: unknown, usual: unknown): boolean =>
  typeof value === typeof usual && Array.isArray(value) === Array.isArray(usual) && isRecord(value) === isRecord(usual);
