import { newId } from "../../kit/ids";
import { jsonCopy, sameJson } from "../../kit/json";
import type { LastingStore } from "../../kit/lasting-store";
import type { OpenPages } from "../../kit/open-pages";
import { type Fields, isRecord, recordOf, recordsOf, textOf, textsOf } from "../../kit/read";
import { areRows } from "../../kit/rebase";
import { readJson } from "../../kit/storage";
import type { OwnSave } from "./own-saves";
import { withDetailsApart } from "./persona";
import { identified } from "./rows";
import type { StoryState } from "./story-data";
import { readStory, WRITABLE } from "./story-state";

/** Changes that the service hasn't confirmed yet, each field whole. */
export interface UnsavedWork {
  /** As the service last confirmed them, and as the member has them. */
  base: Partial<StoryState>;
  mine: Partial<StoryState>;
  /** Without an answer, or so lately that another device may still write over them once the page is closed. */
  saves: readonly OwnSave[];
}

const NOTHING: UnsavedWork = { base: {}, mine: {}, saves: [] };
const NOTHING_KEPT = JSON.stringify(NOTHING);

export interface UnsavedWorks {
  /** Where this member's pages that are closed by now left what they could not save of the RP. */
  leftOver(rpId: string): Promise<string[]>;
  /** What each has left there. From now on it is this page's to save, and to keep. */
  takeUp(places: readonly string[]): UnsavedWork[];
  /** Returns whether nothing would be lost with the page. */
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
    takeUp(places) {
      // Another tab that opens at the same moment may have been first.
      const left = places.filter((place) => device.read(place) !== null);
      const works = left.map((place) => readJson(device, place, readWork));
      for (const place of left) clear(place);
      return works;
    },
  };
}

/** A field that one of the saves has sent is there also where it is saved by now: it may have to go again. */
export function unsavedIn(synced: StoryState, data: StoryState, saves: readonly OwnSave[]): UnsavedWork {
  const stories = [synced, data, ...saves.flatMap(({ before, after }) => [before, after])];
  const versions = stories.map((story) => ({ story, kept: {} }));
  for (const name of WRITABLE) {
    const having = versions.filter(({ story }) => name in story);
    const values = having.map(({ story }) => story[name]);
    if (values.every((each) => sameJson(each, values[0]))) continue;
    const rest = withoutCommonRows(values);
    for (const [at, { kept }] of having.entries()) Object.assign(kept, { [name]: rest[at] });
  }
  const [base = {}, mine = {}, ...sent] = versions.map(({ kept }) => kept);
  return jsonCopy({
    base,
    mine,
    saves: saves.map((save, at) => ({ ...save, before: sent[2 * at] ?? {}, after: sent[2 * at + 1] ?? {} })),
  });
}

/**
 * Of long lists only rows that differ are kept, since the device has little room. A merge leaves the others as the
 * story has them.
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

/** A field that an earlier version of the app kept in another form is left out. */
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
        .map((name) => [name, name === "relationships" ? identified(story[name]) : story[name]]),
    );
  return {
    base: of(base),
    mine: of(mine),
    saves: saves.map((save) => ({ ...save, before: of(save.before), after: of(save.after) })),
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

/** An earlier version didn't keep its saves. Any of its changes may have been sent, some in other words. */
const sentBefore = ({ sent }: Fields, before: Fields, mine: Fields): OwnSave =>
  readSave({ before, after: { ...mine, ...withDetailsApart(recordOf(sent), mine) } });

const isAlike = (value: unknown, usual: unknown): boolean =>
  typeof value === typeof usual && Array.isArray(value) === Array.isArray(usual) && isRecord(value) === isRecord(usual);
