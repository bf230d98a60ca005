import type { Fields } from "../../kit/read";
import type { DOCUMENTS } from "./documents";
import type { RP_ROW } from "./rp-fields";
import type { ValuesOf } from "./stored-field";

/**
 * The story state of one RP, as the screens show and edit it. Change it with the model's `change`, or directly and then
 * call `save`. Rows keep all their stored fields, including those that aren't named here.
 */
export interface RpData extends StoryState {
  /** These aren't stored with the RP. Commands, draft and form drafts stay when the RP is read again. */
  commands: RpCommand[];
  draft: string;
  formDrafts: Record<string, Record<string, string>>;
  suggestions: Fields[];
  suppressed?: string[];
  researchContext?: Fields[];
}

/** What is stored of a story. Only what has a row in one of these tables is read, compared and saved. */
export type StoryState = ValuesOf<typeof RP_ROW> &
  ValuesOf<Documents["scene"]> &
  ValuesOf<Documents["world_bible"]> &
  ValuesOf<Documents["relationship"]> &
  ValuesOf<Documents["knowledge"]> &
  ValuesOf<Documents["imports"]> &
  ValuesOf<Documents["activity"]> & { memories: MemoryRecord[] };
type Documents = typeof DOCUMENTS;

/** The names of the fields that are plain texts. A form with another field doesn't compile. */
export type StoryText = {
  [Name in keyof StoryState]: StoryState[Name] extends string ? Name : never;
}[keyof StoryState];

export type RpSettings = StoryState["settings"];
export type StoryDate = StoryState["date"];

export interface RpCheckpoint extends Fields {
  id: string;
  title: string;
  note?: string;
  turnId?: string | null;
  variantId?: string | null;
}

export interface PastScene extends Fields {
  name: string;
  summary: string;
}

export interface BibleEntry extends Fields {
  id: string;
  title: string;
  text: string;
  source: "manual" | "automatic";
  archived?: boolean;
  lockedFields?: string[];
  locked?: boolean;
  fields?: Record<string, string>;
  relatedIds?: string[];
  category?: string;
  key?: string;
  sourceVariantId?: string;
  sourceTurnId?: string;
}

export interface MemoryRecord extends BibleEntry {
  archived: boolean;
  whoRemembers: string[];
  participants: string[];
  lockedFields: string[];
  isPrivate: boolean;
}

export interface RpTimelineEvent extends BibleEntry {
  date?: string;
  phase?: string;
  type?: string;
  important?: boolean;
  sceneEvent?: boolean;
  sceneId?: string;
  branchId?: string;
}

export type Presence = "present" | "offscreen" | "unknown";

export interface CastCharacter extends Fields {
  id: string;
  name: string;
  role: string;
  notes: string;
  origin: "Library" | "RP only";
  presence: Presence;
  present?: boolean;
}

/** The relationship of one unordered pair of people. */
export interface LiveRelationship extends Fields {
  id: string;
  a: string;
  b: string;
  /** The names of the two when the relationship was last saved. */
  aName?: string;
  bName?: string;
  phase?: string;
  status?: string;
  trust?: string;
  affection?: string;
  summary?: string;
  hurt?: string;
  habits?: string;
  revision?: number;
}

/** An instruction for the next reply. */
export interface RpCommand {
  id: string;
  text: string;
  kind: "ooc" | "hidden-command";
}
