/*
 * Turns a creation into the setup that a story starts from. `sourceOf` first settles the id, title
 * and draft, whether the record is a draft itself or holds one, and `ownEntries` sorts the profile
 * into the World Bible. Then `addPerson` or `addScenario` completes the same setup object in
 * place. Full data goes to the lists of the setup, while the World Bible gets short references to
 * characters and relationships. Entries, sheets and relationships are deep copies, so changing
 * them later leaves the given record as it was.
 */
import { publish } from "../../kit/publish";
import { type Fields, isRecord, looseTextOf, recordOf, textOf } from "../../kit/read";
import { BIBLE_KEYS, type SetupCategory, setupCategory } from "../../service/world-bible";

/**
 * What a creation brings into a story, in the form that stories store: its own texts, sorted by the World Bible's
 * categories, each with its origin. Nothing is made up or read from elsewhere.
 */
export interface RelatedSetup extends Fields {
  version: 1;
  sourceEntityId: string;
  worldBible: Record<SetupCategory, Fields[]>;
  characters: Fields[];
  /**
   * Unique ids as text, in the order of the cast. Stays empty unless the creation is a scenario.
   */
  castIds: string[];
  relationships: Fields[];
  startingScene: Fields;
  preStory: PreStory;
  unresolved: unknown[];
}

/**
 * `addScenario` reads `publicFacts` for the timeline and `unresolved` for the setup's own list.
 * The other lists are passed on as the builder returned them.
 */
export interface PreStory {
  publicFacts: unknown[];
  restrictedFacts: unknown[];
  characterKnowledge: unknown[];
  theories: unknown[];
  unresolved: unknown[];
}

export interface AssemblyOptions {
  /** This device's characters, for the cast of a scenario. */
  characters?: readonly Fields[];
  /**
   * Without it, each event of the timeline is listed as unresolved and the story timeline stays
   * empty.
   */
  buildPreStorySeed?: (scenario: Fields) => PreStory;
}

/** These come from the cast, the relationships and the timeline, or from the story itself once it is played. */
const NOT_COPIED: readonly SetupCategory[] = ["characters", "relationships", "current_state", "story_timeline"];

declare global {
  interface Window {
    assembleRerozoraCreation?: typeof assembleRerozoraCreation;
  }
}

export function relatedSetup(): void {
  publish("assembleRerozoraCreation", assembleRerozoraCreation);
}

/** Returns a copy of the record with a new `relatedSetup`. */
export function assembleRerozoraCreation<Creation extends Fields>(
  type: string,
  record: Creation,
  options: AssemblyOptions = {},
): Creation & { relatedSetup: RelatedSetup } {
  // The old setup has to go before anything is copied. Otherwise a person's sheet would contain
  // it, and the setups would nest one level deeper with each assembly.
  const { relatedSetup: _, ...creation } = record;
  const source = sourceOf(creation);
  const setup: RelatedSetup = {
    version: 1,
    sourceEntityId: source.id,
    worldBible: ownEntries(source),
    characters: [],
    castIds: [],
    relationships: [],
    startingScene: structuredClone(recordOf(source.draft.sceneSetup ?? source.payload.scene_setup)),
    preStory: { publicFacts: [], restrictedFacts: [], characterKnowledge: [], theories: [], unresolved: [] },
    unresolved: [],
  };
  if (type === "scenario") addScenario(setup, source, options);
  else addPerson(setup, source, type, creation);
  // Apart from the new setup this copy is shallow: nested objects are still those of the given
  // record.
  return { ...creation, relatedSetup: setup } as Creation & { relatedSetup: RelatedSetup };
}

interface Source {
  id: string;
  title: string;
  summary: string;
  draft: Fields;
  payload: Fields;
}

/**
 * The creation's own id and texts win over those of its draft. An id is required because the id of
 * each World Bible entry starts with it; the number 0 counts as none.
 */
function sourceOf(creation: Fields): Source {
  const draft = isRecord(creation.creatorDraft) ? creation.creatorDraft : creation;
  const id = String(creation.id || draft.id || "");
  if (!id) throw new Error("A stable creation ID is required.");
  const first = (...values: unknown[]) => textOf(values.find(Boolean));
  return {
    id,
    title: first(creation.title, creation.name, draft.title, draft.name),
    summary: first(creation.summary, creation.description, draft.summary, draft.description),
    draft,
    payload: recordOf(creation.payload),
  };
}

/**
 * Gives each category a list, also those that aren't copied, so that later steps can add to it or
 * replace it.
 */
function ownEntries(source: Source): RelatedSetup["worldBible"] {
  const profile = recordOf(source.draft.profile || source.payload.profile);
  const bible = Object.fromEntries(
    BIBLE_KEYS.map(setupCategory).map((category) => [
      category,
      NOT_COPIED.includes(category)
        ? []
        : entriesOf(profile[category]).map((entry, at) => copyEntry(source.id, category, entry, at)),
    ]),
  ) as RelatedSetup["worldBible"];
  // An overview from the profile wins. Without a title none is added, even if there is a summary.
  if (bible.overview.length === 0 && source.title) {
    bible.overview.push(copyEntry(source.id, "overview", { title: source.title, details: source.summary }, 0));
  }
  return bible;
}

/**
 * Handles each type other than `scenario`. The whole creation becomes the sheet in `characters`,
 * and the World Bible only refers to it.
 */
function addPerson(setup: RelatedSetup, { id, title }: Source, entityType: string, creation: Fields): void {
  const person = { id, sourceEntityId: id, entityType, name: title };
  setup.characters = [{ ...person, characterSheet: structuredClone(creation) }];
  setup.worldBible.characters = [{ ...person, sharedReference: true }];
}

function addScenario(setup: RelatedSetup, source: Source, options: AssemblyOptions): void {
  const { id, draft, payload } = source;
  const carry = recordOf(draft.carry);
  // The first list wins even if it is empty: with `carry.cast` as `[]`, the draft's own cast isn't
  // read.
  const cast = [carry.cast, draft.cast, payload.cast_character_ids].find(Array.isArray) ?? [];
  setup.castIds = [...new Set(cast.map(String))];
  setup.characters = setup.castIds.map((castId) => castMember(castId, options.characters ?? []));

  const castSetup = recordOf(draft.castSetup ?? payload.cast_setup);
  setup.relationships = entriesOf(castSetup.relationships).map((entry) => ({
    ...structuredClone(entry),
    sourceEntityId: id,
  }));
  // Needs the locations that `ownEntries` took from the profile, since it compares with them and
  // numbers onwards from them.
  addPlaces(setup.worldBible.locations, source);

  const timelineSetup = recordOf(draft.timelineSetup || payload.timeline_setup);
  // The builder gets the cleaned cast ids, but the other parts are the draft's own objects, so it
  // must not change them. Only its answer is cloned.
  const scenario = { ...draft, id, carry: { ...carry, cast: setup.castIds }, timelineSetup };
  if (options.buildPreStorySeed) setup.preStory = structuredClone(options.buildPreStorySeed(scenario));
  else setup.preStory.unresolved = entriesOf(timelineSetup.events).map(uncheckedEvent);

  const missing = setup.characters.filter((character) => character.missing === true);
  // Has to follow both the cast and the pre-story, as it joins the gaps of the two.
  setup.unresolved = [
    ...missing.map((character) => ({ kind: "character", id: character.id })),
    ...setup.preStory.unresolved,
  ];
  // Cloned once more, so that the timeline and `preStory` don't share their facts.
  setup.worldBible.story_timeline = structuredClone(setup.preStory.publicFacts).map(recordOf);
  setup.worldBible.characters = setup.characters.map(({ id: castId, name, missing: isMissing }) => ({
    id: castId,
    sourceCharacterId: castId,
    sourceEntityId: id,
    sharedReference: true,
    ...(isMissing ? { missing: true } : { name }),
  }));
  // A relationship without an id is named by its position: the first one in scenario `s` becomes
  // `s:relationship:0`.
  setup.worldBible.relationships = setup.relationships.map((relationship, at) => ({
    id: relationship.id || `${id}:relationship:${at}`,
    sourceEntityId: id,
    participants: [relationship.a, relationship.b],
    sharedReference: true,
  }));
}

/**
 * The ids are compared as text, so a stored 3 matches the cast id "3". A member who isn't found
 * keeps a place in the cast, marked as missing, and is reported later.
 */
function castMember(id: string, library: readonly Fields[]): Fields {
  const row = library.find((character) => looseTextOf(character.id) === id);
  if (!row) return { id, sourceCharacterId: id, missing: true };
  return {
    id,
    sourceCharacterId: id,
    name: row.name,
    role: row.role || "",
    image: row.image || "",
    characterSheet: structuredClone(row),
  };
}

/** Adds places of the scenario's world that its profile doesn't have yet. */
function addPlaces(locations: Fields[], { id, draft, payload }: Source): void {
  const known = new Set(locations.map((place) => place.sourceRecordId));
  for (const place of entriesOf(recordOf(draft.worldSetup ?? payload.world_setup).locations)) {
    // The length grows with each place added, so after one place from the profile the next without
    // an id gets position 1, then 2.
    if (!known.has(looseTextOf(place.id))) locations.push(copyEntry(id, "locations", place, locations.length));
  }
}

const uncheckedEvent = (event: Fields): Fields => ({
  templateEventId: event.id,
  issues: ["Pre-story validation is required before RP bootstrap."],
});

/**
 * The origin fields come after the entry's own, so they replace an `id` or `source` that it
 * brought along. An entry with neither `id` nor `stable_key` is known by its position, and its id
 * changes if the list is reordered.
 */
function copyEntry(creationId: string, category: SetupCategory, entry: Fields, at: number): Fields {
  const record = String(entry.id || entry.stable_key || at);
  return {
    ...structuredClone(entry),
    id: `${creationId}:${category}:${record}`,
    source: "creator_manual",
    sourceEntityId: creationId,
    sourceRecordId: record,
    ...(category === "secrets_knowledge" ? { isPrivate: true } : {}),
  };
}

/** A list as it is, a single record as a list of one, a text as one record that holds it. */
function entriesOf(value: unknown): Fields[] {
  // Items that aren't records are wrapped one by one: `["Fog", { id: "a" }]` gives `{ details:
  // "Fog" }` and the record itself.
  if (Array.isArray(value)) return value.map((each) => (isRecord(each) ? each : { details: String(each) }));
  if (isRecord(value)) return [value];
  return typeof value === "string" && value.trim() ? [{ details: value }] : [];
}
