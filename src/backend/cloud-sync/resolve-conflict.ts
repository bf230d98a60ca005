import { type Fields, isRecord, looseTextOf, parseJson, recordOf, textOf, textsOf } from "../../kit/read";
import { fingerprintOf, type ListKey } from "./content";
import { keptScenario } from "./kept-scenarios";
import { hasReplaced, PAGE_TEXTS, withTextOf } from "./page-texts";
import { ancestorsOf, compareVersions, newestFirst, separateCopy, withHistoryOf, writtenAt } from "./versions";
import { containsWords, hasOwnWords, textsIn } from "./words";

/** The older version of a creation, as a draft for My Drafts. `key` is the list of its creator. */
export interface OlderVersion {
  key: string;
  draft: Fields;
  /** The ids of its creation. Drafts with these ids don't count as copies, since members may still change them. */
  of: readonly string[];
}

/** What becomes of an entry that was changed both on the device and in the account. */
export interface Resolved {
  winner: unknown;
  /** The other version, as a further entry of the same list. */
  copy?: Fields;
  /** The other version, for another list. */
  draft?: OlderVersion;
}

export function resolveConflict(key: ListKey, own: unknown, theirs: unknown): Resolved {
  if (key === "rerozora-favorite-details") return { winner: joinNotes(recordOf(theirs), recordOf(own)) };
  if (!isRecord(own) || !isRecord(theirs)) return { winner: theirs };
  return key === "rerozora-personas" ? resolvePersonas(own, theirs) : resolveDrafts(key, own, theirs);
}

/** If the two versions have forked, the newer one keeps its place in the list, and the other one becomes a draft. */
function resolveDrafts(key: keyof typeof KEEP, own: Fields, theirs: Fields): Resolved {
  const result = compareVersions(own, theirs, (one, other) => hasAllOf(one, other) && hasAllOf(other, one));
  if (result === "own") return { winner: withHistoryOf(own, theirs) };
  if (result === "theirs") return { winner: withHistoryOf(theirs, own) };
  const [newer, older] = newestFirst(own, theirs);
  return result === "same" ? { winner: withHistoryOf(newer, older) } : { winner: newer, ...KEEP[key](older) };
}

/** The newer version wins. Without times it is the account's, unless the device's contains all of it and more. */
function resolvePersonas(own: Fields, theirs: Fields): Resolved {
  const [here, there] = [writtenAt(own), writtenAt(theirs)];
  const isOwnNewer = here || there ? here > there : !hasOwnWords(theirs, own) && hasOwnWords(own, theirs);
  const [newer, other] = isOwnNewer ? [own, theirs] : [theirs, own];
  const [winner, rest] = withPageTexts(newer, other);
  const isLost = !isReplacedBy(rest, winner) && !hasAllOf(winner, rest);
  return { winner, ...(isLost && { copy: olderPersona(other) }) };
}

/**
 * Joins the texts of the persona's own page, since each device may have written another one of them. Returns the
 * persona that wins, with all of them, and the other one without those that were deleted or rewritten since.
 */
function withPageTexts(persona: Fields, other: Fields): [Fields, Fields] {
  let [winner, rest] = [persona, other];
  for (const name of PAGE_TEXTS) {
    const [here, there] = [textOf(persona[name]), textOf(other[name])];
    if (here === there) continue;
    if (hasReplaced(persona, other, name)) rest = { ...rest, [name]: "" };
    else if (hasReplaced(other, persona, name) || containsWords(there, here)) winner = withTextOf(winner, other, name);
  }
  return [winner, rest];
}

/**
 * Whether the winning version is based on the other one. Text that only the other one has was deleted on purpose
 * then, except for texts of the persona's page, which may have been added later.
 */
const isReplacedBy = (other: Fields, winner: unknown): boolean =>
  ancestorsOf(winner).includes(writtenAt(other)) &&
  PAGE_TEXTS.every((name) => containsWords(textOf(recordOf(winner)[name]), textOf(other[name])));

function joinNotes(theirs: Fields, own: Fields): Fields {
  const [first, second] = [textOf(theirs.note), textOf(own.note)];
  // The newer note may contain the older one, even if that ends in the middle of a word.
  const isContained = (part: string) => containsWords(second, part) || (/\s/.test(part) && second.includes(part));
  const others = first.split("\n\n").filter((part) => !isContained(part));
  const note = containsWords(first, second) ? first : [...others, second].join("\n\n");
  const tags = [...new Set([...textsOf(theirs.tags), ...textsOf(own.tags)])];
  return { ...own, ...theirs, note, tags };
}

type Keep = (other: Fields) => Omit<Resolved, "winner">;

/** Returns a numeric id, as entries without the account's id have it. The same version always gets the same id. */
function ownNumber(version: Fields): number {
  const [length, hash = ""] = fingerprintOf(version).split(":");
  return (Number(length) % 2 ** 20) * 2 ** 32 + Number.parseInt(hash, 36);
}

/** Returns a copy of a persona that is a persona of its own. */
export const copyOf = <Persona extends Fields>(persona: Persona, id: number) => ({
  ...persona,
  id,
  formerId: undefined,
  name: `${textOf(persona.name)} (Copy)`,
  favorite: false,
});

/** Returns an older version as a persona of its own. Every device gives this copy the same id. */
export const olderPersona = <Persona extends Fields>(version: Persona) =>
  copyOf(version, ownNumber({ of: version.id, image: version.image, said: textsIn(version).sort() }));

const asOtherEntry: Keep = (other) => ({ copy: separateCopy(other) });

/** Identifies the picture of a draft, or of the draft in a row. */
function pictureOf(entry: unknown): string {
  const { creatorDraft, localPicture = recordOf(creatorDraft).localPicture, image, localPortrait } = recordOf(entry);
  return textOf(localPicture) || textOf(image) || textOf(localPortrait);
}

const hasAllOf = (whole: unknown, part: unknown): boolean =>
  !hasOwnWords(part, whole) && ["", pictureOf(whole)].includes(pictureOf(part));

const KEEP: Record<Exclude<ListKey, "rerozora-favorite-details" | "rerozora-personas">, Keep> = {
  // Members can't change characters that others have published, so there is nothing to keep.
  "rerozora-draft": (other) =>
    other.ownedByUser === true ? asDraftOf("rerozora.preview.character.savedDrafts.v1", other) : {},
  "rerozora-scenarios": (other) => ({
    copy: isRecord(other.creatorDraft)
      ? keptScenario(draftOf(other))
      : { ...other, id: ownNumber(other), status: "draft" },
  }),
  "rerozora.preview.character.savedDrafts.v1": asOtherEntry,
  "rerozora.scenario.preview.characters.v1": asOtherEntry,
};

/** Whether the list already has this draft, or one that contains all of it. */
export const isAmong = (drafts: readonly unknown[], draft: Fields): boolean =>
  drafts.some((each) => recordOf(each).id === draft.id || hasAllOf(each, draft));

/** Returns a short scenario that was being written here as an entry of the scenario list. Null if it is empty. */
export function draftOfShortScenario(current: string): Fields | null {
  const scenario = recordOf(parseJson(current));
  const words = [scenario.description, scenario.opening, scenario.setting].map((text) => textOf(text)).join("");
  return words.trim() ? { ...scenario, id: ownNumber(scenario), status: "draft" } : null;
}

const asDraftOf = (key: string, row: Fields): Pick<Resolved, "draft"> => ({
  draft: { key, draft: draftOf(row), of: [row.id, recordOf(row.creatorDraft).id].map((each) => looseTextOf(each)) },
});

/** Returns a saved creation as a draft with an id of its own. */
function draftOf(row: Fields): Fields {
  const draft = recordOf(row.creatorDraft);
  const title = looseTextOf(row.title) || looseTextOf(row.name) || looseTextOf(draft.title);
  const description = textOf(draft.description) || textOf(row.description);
  return { ...separateCopy({ ...draft, title, description }), image: textOf(row.image) };
}
