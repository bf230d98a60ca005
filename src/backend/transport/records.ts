/*
 * Turns rows of unknown shape into library items, RPs, messages and notes. For items and RPs the
 * row is spread first, so a converted field replaces a raw one of the same name. An RP has two
 * stages: `mapRp` makes the short form from a conversation row alone, and `loadedRp` starts from
 * that form and fills in messages, world, scene and memories from a bundle.
 */
import { pictureAddress } from "../../kit/address";
import { type Fields, isRecord, looseTextOf, recordOf, recordsOf, textOf, textsOf } from "../../kit/read";

/**
 * The server's rows as the pages use them. Fields that aren't named here are passed on unchanged. Missing ones get a
 * default value, so the mappers never fail.
 */
export interface ContentItem extends Fields {
  id: string;
  kind: string;
  title: string;
  name: string;
  author: string;
  summary: string;
  description: string;
  tags: string[];
  fields: Fields;
  image: string;
  remote: true;
  public: boolean;
}

export interface RpRecord extends Fields {
  id: string;
  title: string;
  character: string;
  persona: string;
  /**
   * Null, not an empty string, when the row names no persona.
   */
  personaId: string | null;
  scene: string;
  time: string;
  synopsis: string;
  status: "archived" | "active";
  messages: RpMessage[];
  notes: RpNote[];
  world: Fields;
  settings: { pov: string; person: string; length: string; creativity: string };
  remote: true;
  /**
   * False means that `messages`, `notes` and `world` are empty because they haven't been read, not
   * because the RP has none.
   */
  loaded: boolean;
}

export interface RpMessage {
  id: string;
  actor: "user" | "ai";
  name: string;
  text: string;
  createdAt: string;
  selected: boolean;
  /**
   * The row as it came, for fields that have no place above.
   */
  raw: Fields;
}

export interface RpNote {
  id: string;
  title: string;
  text: string;
  category: "Memories";
}

export interface LoadedRp extends RpRecord {
  rawBundle: Fields;
}

export function mapItem(given: unknown): ContentItem {
  const row = recordOf(given);
  const payload = recordOf(row.payload);
  const title = textOf(row.title);
  const summary = textOf(row.summary);
  // In order of preference. The first entry that isn't empty is taken, and only that one goes
  // through `pictureAddress`: with an empty `scenario_image_url` and a filled `image_url`, the
  // payload's `image_url` is used, whatever the row's own says.
  const pictures = [payload.scenario_image_url, payload.image_url, payload.image, payload.cover_url, row.image_url];
  return {
    ...row,
    id: looseTextOf(row.id),
    kind: textOf(row.item_type),
    title,
    name: title,
    author: textOf(row.creator_name) || "Creator",
    summary,
    description: summary,
    tags: textsOf(row.tags),
    fields: isRecord(payload.fields) ? payload.fields : payload,
    image: pictureAddress(pictures.find(Boolean)),
    remote: true,
    public: row.visibility === "Public",
  };
}

/** "Balanced" is the older name of a medium reply. */
export const replyLength = (stored: unknown): string =>
  stored === "Balanced" ? "Medium" : textOf(stored) || "Dynamic";

/**
 * The reply length is the only setting taken from the row; the others start with fixed values that
 * `loadedRp` may replace. A row without a scenario name shows its title as `character`, and
 * "Story" if that is empty too.
 */
export function mapRp(given: unknown): RpRecord {
  const row = recordOf(given);
  return {
    ...row,
    id: looseTextOf(row.id),
    title: textOf(row.title),
    character: textOf(row.scenario_name) || textOf(row.title) || "Story",
    persona: textOf(row.persona_name) || "Your Persona",
    personaId: looseTextOf(row.persona_id) || null,
    scene: "",
    time: "",
    synopsis: "",
    status: row.archived === true ? "archived" : "active",
    messages: [],
    notes: [],
    world: {},
    settings: {
      pov: "My POV",
      person: "Third person",
      length: replyLength(row.reply_length),
      creativity: "Balanced",
    },
    remote: true,
    loaded: false,
  };
}

/**
 * Every role but "user" counts as the AI. A message without `is_selected` counts as selected; only
 * an explicit false doesn't.
 */
export function mapMessage(given: unknown): RpMessage {
  const row = recordOf(given);
  const user = row.role === "user";
  return {
    id: looseTextOf(row.id),
    actor: user ? "user" : "ai",
    name: textOf(row.speaker_name) || (user ? "You" : "Narrator"),
    text: looseTextOf(row.content),
    createdAt: textOf(row.created_at),
    selected: row.is_selected !== false,
    raw: row,
  };
}

/** A whole RP, with its messages, world and memories. */
export function loadedRp(answer: unknown): LoadedRp {
  const bundle = recordOf(answer);
  // Without this check, an answer with no conversation would pass as an RP made of nothing but
  // default values.
  if (!isRecord(bundle.conversation)) throw new Error("The server did not return this RP.");
  const state = recordOf(bundle.state);
  // `scene` stands in only when `scenario` isn't a record. The two are never merged.
  const story = recordOf(isRecord(state.scenario) ? state.scenario : state.scene);
  const narration = recordOf(story.narration_preferences);
  const rp = mapRp(bundle.conversation);
  // `rp` is spread first, so the bundle's values replace its empty ones. Settings fall back one by
  // one: without `narration.pov`, `pov` stays "My POV", while `length` always remains that of the
  // conversation row. Messages that were explicitly deselected are left out here, but are still in
  // `rawBundle`.
  return {
    ...rp,
    rawBundle: bundle,
    loaded: true,
    messages: recordsOf(bundle.messages)
      .filter((row) => row.is_selected !== false)
      .map(mapMessage),
    world: recordOf(isRecord(state.world_bible) ? state.world_bible : state.world),
    scene: textOf(story.current_scene) || textOf(story.location),
    time: textOf(story.story_time),
    synopsis: textOf(story.summary) || textOf(story.description),
    settings: {
      ...rp.settings,
      pov: textOf(narration.pov) || rp.settings.pov,
      person: textOf(narration.grammar) || rp.settings.person,
      creativity: textOf(recordOf(story.generation_preferences).creativity) || rp.settings.creativity,
    },
    notes: recordsOf(bundle.memories).map((memory) => ({
      id: looseTextOf(memory.id),
      title: textOf(memory.title),
      text: textOf(memory.what_happened) || textOf(memory.content),
      category: "Memories",
    })),
  };
}
