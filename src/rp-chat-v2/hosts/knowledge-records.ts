import { jsonCopy } from "../../kit/json";
import { type Fields, looseTextOf, recordsOf, textOf } from "../../kit/read";
import { isProtected } from "../../service/protected";
import { CLASSIFICATIONS, categoryOf, type KnowledgeEntry, withCategory } from "../model/knowledge";
import type { RpData } from "../model/story-data";
import { KINDS, KNOWLEDGE_LOCKS, type KnowledgeItem, normalizeKnowledge } from "../modules/knowledge/records";
import { checkLocks } from "./locks";
import { formerNames, peopleOf, type StoryPerson } from "./people";

type StoryKnowledge = Pick<RpData, "knowledge">;

/** A stored entry as its module shows it. Research is stored with the theories, but keeps its own kind. */
function shownKnowledge(row: KnowledgeEntry): Fields {
  const { summary, text, kind, evidence, origin, source, restricted, isPrivate } = row as KnowledgeEntry & Fields;
  return {
    ...row,
    summary: typeof summary === "string" ? summary : text || "",
    kind: KINDS.find((each) => each === kind) ?? kindOf(row),
    evidence: evidence || "speculation",
    origin: origin || (source === "manual" ? "manual" : "unknown"),
    restricted: restricted === true || isPrivate === true,
  };
}

/** The kind of a row whose own one is missing or unknown: by its classification, or else by the list that has it. */
const kindOf = ({ classification, _category }: KnowledgeEntry): string | undefined =>
  (CLASSIFICATIONS.find(([label]) => label === classification) ??
    CLASSIFICATIONS.find((each) => each[2] === _category))?.[1];

export const knowledgeIn = ({ knowledge }: StoryKnowledge): Fields[] => knowledge.map(shownKnowledge);

/** Everybody in the story, and then the people who have left it but are still listed as knowing something. */
export function knowersIn(data: RpData): StoryPerson[] {
  const people = peopleOf(data);
  const names = formerNames(data);
  for (const { id } of people) names.delete(id);
  const holders = data.knowledge.flatMap((row) => recordsOf(row.holders)).map(({ personId }) => looseTextOf(personId));
  const former = [...new Set(holders)].map((id) => ({ id, name: names.get(id) ?? "" })).filter(({ name }) => name);
  return [...people, ...former.map((each) => ({ ...each, role: "", image: "", isPersona: false }))];
}

const moduleRecordOf = (row: KnowledgeEntry): Fields => ({ ...normalizeKnowledge([shownKnowledge(row)])[0] });
const revisionOf = ({ revision }: { revision?: unknown }): string => looseTextOf(revision);

/** Where an entry came from, as the service has noted it. The module never changes these fields. */
const PROVENANCE = ["sourceVariantId", "sourceTurnId", "sourceIds", "provenance", "key"] as const;

export function saveKnowledge(data: StoryKnowledge, item: KnowledgeItem): void {
  const stored = data.knowledge.find(({ id }) => id === item.id);
  if (stored?.locked === true) throw new Error("This record is locked.");
  if (stored && revisionOf(stored) !== revisionOf(item)) {
    throw new Error("This record changed. Reopen it before saving.");
  }
  const before = stored && moduleRecordOf(stored);
  checkLocks(before && { ...before, lockedFields: stored.lockedFields }, { ...item }, { labels: KNOWLEDGE_LOCKS });
  // Only takes over what differs from what the module was given. What it can't show stays as it is stored.
  const changes = Object.entries(item).filter(
    ([name, value]) => !before || JSON.stringify(value) !== JSON.stringify(before[name]),
  );
  const kept = PROVENANCE.filter((name) => stored?.[name] !== undefined).map((name) => [
    name,
    jsonCopy(stored?.[name]),
  ]);
  const changed = Object.fromEntries(changes);
  const row: KnowledgeEntry = {
    ...stored,
    ...changed,
    id: item.id,
    title: item.title,
    // An unchanged text stays in its field, so that members see what the service writes there later.
    text: "summary" in changed ? item.summary : (stored?.text ?? ""),
    // A new kind moves the entry to another list: a guess that turned out to be true goes to the facts.
    ...("kind" in changed && { _category: categoryOf(item.kind) }),
    ...("restricted" in changed && stored?.isPrivate !== undefined && { isPrivate: item.restricted }),
    source: stored?.source ?? "manual",
    revision: String((Number(textOf(stored?.revision)) || 0) + 1),
    ...Object.fromEntries(kept),
  };
  const saved = withCategory(row, row._category);
  data.knowledge = stored ? data.knowledge.map((each) => (each === stored ? saved : each)) : [...data.knowledge, saved];
}

export function deleteKnowledge(data: StoryKnowledge, item: KnowledgeItem): void {
  const stored = data.knowledge.find(({ id }) => id === item.id);
  if (!stored) throw new Error("Record no longer exists.");
  if (isProtected(stored)) throw new Error("Unlock protected fields before deleting.");
  if (revisionOf(stored) !== revisionOf(item)) throw new Error("Record changed. Reopen it before deleting.");
  data.knowledge = data.knowledge.filter((each) => each !== stored);
}
