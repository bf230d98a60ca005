import { type Fields, isRecord, parseJson, recordOf, textOf, textsOf, wordOf } from "../../kit/read";
import { type ListKey, markOf } from "./content";
import { isOver, PAGE_TEXTS, withTextOf } from "./page-texts";
import { ancestorsOf, compareVersions, newestFirst, separateCopy, withHistoryOf, writtenAt } from "./versions";
import { hasOwnWords, says, textsIn } from "./words";

/** A draft that goes among the saved ones of its creator. */
export interface Shelved {
  key: string;
  draft: Fields;
  /** The ids under which its creation is written on: a draft there may say something else tomorrow. */
  of: readonly string[];
}

/** One entry was changed on both sides. Which version stands, and where the words of the other are kept. */
export interface Settled {
  stands: unknown;
  /** In the same list, after it. */
  beside?: Fields;
  shelved?: Shelved;
}

export function settle(key: ListKey, own: unknown, theirs: unknown): Settled {
  if (key === "rerozora-favorite-details") return { stands: joinedNotes(recordOf(theirs), recordOf(own)) };
  if (!isRecord(own) || !isRecord(theirs)) return { stands: theirs };
  return key === "rerozora-personas" ? ofPersonas(own, theirs) : ofDrafts(key, own, theirs);
}

/** If the two versions have forked, the newer one keeps its place in the list, and the other one becomes a draft. */
function ofDrafts(key: keyof typeof KEEP, own: Fields, theirs: Fields): Settled {
  const result = compareVersions(own, theirs, (one, other) => hasAllOf(one, other) && hasAllOf(other, one));
  if (result === "own") return { stands: withHistoryOf(own, theirs) };
  if (result === "theirs") return { stands: withHistoryOf(theirs, own) };
  const [newer, older] = newestFirst(own, theirs);
  return result === "same" ? { stands: withHistoryOf(newer, older) } : { stands: newer, ...KEEP[key](older) };
}

/** The later one stands. Where nobody noted the time it is the account's, unless this device's says all of it and more. */
function ofPersonas(own: Fields, theirs: Fields): Settled {
  const [here, there] = [writtenAt(own), writtenAt(theirs)];
  const isOwnNewer = here || there ? here > there : !hasOwnWords(theirs, own) && hasOwnWords(own, theirs);
  const [newer, other] = isOwnNewer ? [own, theirs] : [theirs, own];
  const [stands, beside] = withPageTexts(newer, other);
  const isLost = !isSavedOver(beside, stands) && !hasAllOf(stands, beside);
  return { stands, ...(isLost && { beside: olderPersona(other) }) };
}

/**
 * Joins the texts of the persona's own page, since each device may have written another one of them. Returns the
 * persona that stands, with all of them, and the other one without those that were deleted or rewritten since.
 */
function withPageTexts(persona: Fields, other: Fields): [Fields, Fields] {
  let [stands, beside] = [persona, other];
  for (const name of PAGE_TEXTS) {
    const [here, there] = [textOf(persona[name]), textOf(other[name])];
    if (here === there) continue;
    if (isOver(persona, other, name)) beside = { ...beside, [name]: "" };
    else if (isOver(other, persona, name) || says(there, here)) stands = withTextOf(stands, other, name);
  }
  return [stands, beside];
}

/**
 * Whether the version that stands was saved by somebody who had the other one before them, as its `over` tells, which
 * names such versions by their times: what only the other one says was taken out on purpose then. Only texts of the
 * persona's own page may have been added later.
 */
const isSavedOver = (other: Fields, stands: unknown): boolean =>
  ancestorsOf(stands).includes(writtenAt(other)) &&
  PAGE_TEXTS.every((name) => says(textOf(recordOf(stands)[name]), textOf(other[name])));

function joinedNotes(theirs: Fields, own: Fields): Fields {
  const [first, second] = [textOf(theirs.note), textOf(own.note)];
  // Whoever goes on writing brings the same words again, and more. They may have been read in the midst of one.
  const isSaid = (part: string) => says(second, part) || (/\s/.test(part) && second.includes(part));
  const others = first.split("\n\n").filter((part) => !isSaid(part));
  const note = says(first, second) ? first : [...others, second].join("\n\n");
  const tags = [...new Set([...textsOf(theirs.tags), ...textsOf(own.tags)])];
  return { ...own, ...theirs, note, tags };
}

type Keep = (other: Fields) => Omit<Settled, "stands">;

/** The lists of this device alone use numbers. A version always gets the same one. */
function ownNumber(version: Fields): number {
  const [length, hash = ""] = markOf(version).split(":");
  return (Number(length) % 2 ** 20) * 2 ** 32 + Number.parseInt(hash, 36);
}

/** The same persona once more, for a life of their own. */
export const copyOf = <Persona extends Fields>(persona: Persona, id: number) => ({
  ...persona,
  id,
  formerId: undefined,
  name: `${textOf(persona.name)} (Copy)`,
  favorite: false,
});

/** A version of a persona beside the one that stands, once, wherever the two have met. */
export const olderPersona = <Persona extends Fields>(version: Persona) =>
  copyOf(version, ownNumber({ of: version.id, image: version.image, said: textsIn(version).sort() }));

const underOwnId: Keep = (other) => ({ beside: separateCopy(other) });

function pictureOf(draft: unknown): string {
  const { localPicture, image, localPortrait } = recordOf(draft);
  return textOf(localPicture) || textOf(image) || textOf(localPortrait);
}

const hasAllOf = (whole: unknown, part: unknown): boolean =>
  !hasOwnWords(part, whole) && ["", pictureOf(whole)].includes(pictureOf(part));

const KEEP: Record<Exclude<ListKey, "rerozora-favorite-details" | "rerozora-personas">, Keep> = {
  // What others have published is theirs to change.
  "rerozora-draft": (other) =>
    other.ownedByUser === true ? shelved("rerozora.preview.character.savedDrafts.v1", other) : {},
  "rerozora-scenarios": (other) =>
    isRecord(other.creatorDraft)
      ? shelved("rerozora.scenario.advanced.drafts.v1", other)
      : { beside: { ...other, id: ownNumber(other), status: "draft" } },
  "rerozora.preview.character.savedDrafts.v1": underOwnId,
  "rerozora.scenario.preview.characters.v1": underOwnId,
};

/** Whether it lies there already, written on perhaps, or somebody else has put all its words there. */
export const isAmong = (drafts: readonly unknown[], draft: Fields): boolean =>
  drafts.some((each) => recordOf(each).id === draft.id || hasAllOf(each, draft));

/** A short scenario that was being written here gives way to the account's, and waits among the scenarios. */
export function asDraft(current: string): Fields | null {
  const scenario = recordOf(parseJson(current));
  const words = [scenario.description, scenario.opening, scenario.setting].map((text) => textOf(text)).join("");
  return words.trim() ? { ...scenario, id: ownNumber(scenario), status: "draft" } : null;
}

function shelved(key: string, row: Fields): Pick<Settled, "shelved"> {
  const told = recordOf(row.creatorDraft);
  const title = wordOf(told.title) || wordOf(row.title) || wordOf(row.name);
  const description = textOf(told.description) || textOf(row.description);
  return {
    shelved: {
      key,
      draft: { ...separateCopy({ ...told, title, description }), image: textOf(row.image) },
      of: [row.id, told.id].map((each) => wordOf(each)),
    },
  };
}
