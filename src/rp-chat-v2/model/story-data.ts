import type { Fields } from "../../kit/read";
import type { DOCUMENTS } from "./documents";
import type { RP_ROW } from "./rp-fields";
import type { ValuesOf } from "./stored-field";

/**
 * The story state of one RP, as the screens show and edit it: change it with the model's `change`, or in place and call
 * `save`. Rows keep every stored field they came with, also those not named here.
 */
export interface RpData extends StoryState {
  /** None of these is stored with the RP. Commands, draft and form drafts outlast a new read of it. */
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

/** The names of what is stored as a plain text: a form's field that isn't one of them doesn't compile. */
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
  /** As the two were called when the pair was last written. */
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

/** A direction for the next reply. */
export interface RpCommand {
  id: string;
  text: string;
  kind: "ooc" | "hidden-command";
}
