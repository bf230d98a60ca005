import { newId } from "../../kit/ids";
import { jsonCopy, sameJson } from "../../kit/json";
import type { LastingStore } from "../../kit/lasting-store";
import type { OpenPages } from "../../kit/open-pages";
import { eachOf, type Fields, isRecord, recordOf, recordsOf, textOf } from "../../kit/read";
import { areRows, rebase } from "../../kit/rebase";
import { readJson } from "../../kit/storage";
import type { LastSave } from "./last-saves";
import { withDetailsApart } from "./persona";
import type { StoryState } from "./story-data";
import { comparedFields, readStory, WRITABLE } from "./story-state";

/** Changes that the service hasn't confirmed yet, each field whole. */
export interface UnsavedWork {
  /** As the service last confirmed them, and as the member has them. */
  base: Partial<StoryState>;
  mine: Partial<StoryState>;
  /** As they were sent without an answer, where the member has changed them since. */
  sent: Partial<StoryState>;
  /** What was saved a moment ago: another device may still write over it once the page is closed. */
  last: readonly LastSave<Partial<StoryState>>[];
}

const NOTHING: UnsavedWork = { base: {}, mine: {}, sent: {}, last: [] };
const NOTHING_KEPT = JSON.stringify(NOTHING);

export interface UnsavedWorks {
  /** Where this member's pages that are closed by now left what they could not save of the RP. */
  leftOver(rpId: string): Promise<string[]>;
  /** What is left there. From now on it is this page's to save. */
  takeUp(rpId: string, places: readonly string[]): UnsavedWork;
  /** Answers whether nothing would be lost with the page. */
  keep(rpId: string, work: UnsavedWork): boolean;
}

/** Where a member's unsaved changes of an RP are kept, followed by the name of the page that made them. */
export const unsavedPlaces = (member: string, rpId: string): string => `rerozora.unsaved.${member}.${rpId}.`;

/**
 * On the device, so that it outlasts the page. Each page keeps its own, under its member's name: tabs don't overwrite
 * one another, and whoever signs in next finds nothing. As long as a page is open, its changes are its own to save.
 */
export function unsavedWorksIn(device: LastingStore, pages: OpenPages, member: () => string): UnsavedWorks {
  const page = newId();
  const ownPlace = (rpId: string) => unsavedPlaces(member(), rpId) + page;
  const kept = new Map<string, { text: string; letGo: () => void }>();

  function clear(place: string): boolean {
    if (!device.remove(place)) return false;
    kept.get(place)?.letGo();
    kept.delete(place);
    return true;
  }

  function keep(rpId: string, work: UnsavedWork): boolean {
    const place = ownPlace(rpId);
    const text = JSON.stringify(work);
    const before = kept.get(place);
    if (text === (before?.text ?? NOTHING_KEPT)) return true;
    if (text === NOTHING_KEPT) return clear(place);
    const letGo = before?.letGo ?? pages.hold(place);
    const isKept = device.write(place, text);
    if (isKept) kept.set(place, { text, letGo });
    else if (!before) letGo();
    return isKept;
  }

  return {
    keep,
    async leftOver(rpId) {
      await device.recovered?.();
      const places = device.keys().filter((key) => key.startsWith(unsavedPlaces(member(), rpId)));
      const own = ownPlace(rpId);
      return [
        ...places.filter((place) => place === own),
        ...(await pages.unheld(places.filter((place) => place !== own))),
      ];
    },
    takeUp(rpId, places) {
      const work = places.map((place) => readJson(device, place, readWork)).reduce(together, NOTHING);
      for (const place of places) clear(place);
      keep(rpId, work);
      return work;
    },
  };
}

/** What two pages left, as one. Of a list each has the rows that it changed. */
function together(one: UnsavedWork, other: UnsavedWork): UnsavedWork {
  const inBoth = WRITABLE.filter((name) => name in one.mine && name in other.mine);
  const base = {
    ...other.base,
    ...one.base,
    ...comparedFields(rebase, inBoth, [readStory({}), other.base, one.base]),
  };
  const withOne = comparedFields(rebase, inBoth, [one.base, one.mine, base]);
  return {
    base,
    mine: { ...other.mine, ...one.mine, ...comparedFields(rebase, inBoth, [other.base, other.mine, withOne]) },
    sent: { ...other.sent, ...one.sent },
    last: [...other.last, ...one.last],
  };
}

/** `sent` is what the service may have stored without this page knowing. */
export function unsavedIn(
  synced: StoryState,
  data: StoryState,
  sent: StoryState,
  last: readonly LastSave[] = [],
): UnsavedWork {
  const work = { base: {}, mine: {}, sent: {}, last: last.map((save) => ({ ...save, story: {} })) };
  for (const name of WRITABLE) {
    const versions = [synced, data, sent, ...last.map(({ story }) => story)].map((story) => story[name]);
    if (versions.every((each) => sameJson(each, synced[name]))) continue;
    const [base, mine, underway, ...before] = withoutCommonRows(versions);
    Object.assign(work.base, { [name]: base });
    Object.assign(work.mine, { [name]: mine });
    if (!sameJson(sent[name], data[name])) Object.assign(work.sent, { [name]: underway });
    for (const [at, { story }] of work.last.entries()) Object.assign(story, { [name]: before[at] });
  }
  return jsonCopy(work);
}

/**
 * Of long lists only rows that differ are kept, since the device has little room. A merge leaves the others as the story
 * has them.
 */
function withoutCommonRows(versions: readonly unknown[]): readonly unknown[] {
  if (versions.every(areRows)) {
    const [first = [], ...others] = versions.map((rows) => new Map(rows.map((row) => [row.id, row])));
    const common = new Set<string>();
    for (const [id, row] of first) if (others.every((rows) => sameJson(rows.get(id), row))) common.add(id);
    const rest = versions.map((rows) => rows.filter(({ id }) => !common.has(id)));
    // Where no row differs, their order does.
    return rest.some((rows) => rows.length > 0) ? rest : versions;
  }
  if (!versions.every(isRecord) || !versions.every((each) => Object.values(each).every(areRows))) return versions;
  const names = [...new Set(versions.flatMap(Object.keys))].filter(
    (name) => !versions.every((each) => sameJson(each[name], versions[0]?.[name])),
  );
  const lists = names.map((name) => withoutCommonRows(versions.map((each) => each[name])));
  return versions.map((_version, at) => Object.fromEntries(names.map((name, place) => [name, lists[place]?.[at]])));
}

export const hasChanges = ({ mine }: UnsavedWork): boolean => Object.keys(mine).length > 0;

/** A field that an earlier version of the app kept in another form is left out. */
function readWork(value: unknown): UnsavedWork {
  const work = recordOf(value);
  const base = withDetailsApart(recordOf(work.base));
  const mine = withDetailsApart(recordOf(work.mine), base);
  const sent = withDetailsApart(recordOf(work.sent), mine);
  const last = recordsOf(work.last).map(({ story, at, known }) => {
    return { story: recordOf(story), at: Number(at), known: eachOf(known, textOf) };
  });
  const usual = readStory({});
  const versions = [base, mine, { ...mine, ...sent }, ...last.map(({ story }) => ({ ...base, ...story }))];
  const kept = WRITABLE.filter((name) => versions.every((story) => isAlike(story[name], usual[name])));
  const of = (story: Fields) =>
    Object.fromEntries(kept.flatMap((name) => (name in story ? [[name, story[name]]] : [])));
  const before = last.map((save) => ({ ...save, story: of(save.story) }));
  return { base: of(base), mine: of(mine), sent: of(sent), last: before };
}

const isAlike = (value: unknown, usual: unknown): boolean =>
  typeof value === typeof usual && Array.isArray(value) === Array.isArray(usual) && isRecord(value) === isRecord(usual);
