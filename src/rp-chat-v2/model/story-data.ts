import type { Fields } from "../../kit/read";

/**
 * The story state of one RP, as the screens show and edit it: change it in place (or with the model's `set`), then
 * call the model's `save`. Rows keep every stored field they came with, also those not named here.
 */
export interface RpData extends StoryState {
  /** None of these is stored with the RP. Commands, draft and form drafts outlast a new read of it. */
  commands: RpCommand[];
  draft: string;
  formDrafts: Record<string, Record<string, string>>;
  suggestions: Fields[];
  suppressed?: string[];
  removedNames?: Record<string, string>;
  researchContext?: Fields[];
}

/** What is read from the server. All but `scenes`, `imports` and `activity` can be saved. */
export interface StoryState {
  title: string;
  sceneTitle: string;
  sceneNotes: string;
  sceneEnvironment: string;
  sceneLocks: Record<string, boolean>;
  sceneRevision: number;
  currentSceneId: string;
  locationId: string;
  sceneStatus: string;
  sceneThreads: StoryThread[];
  checkpoints: RpCheckpoint[];
  scenario: string;
  location: string;
  /** The titles of the open threads, one a line. */
  threads: string;
  art: string;
  backgroundArt: string;
  background: string;
  date: StoryDate;
  persona: RpPersona;
  cast: CastCharacter[];
  portraits: Record<string, string>;
  relationships: LiveRelationship[];
  /** Under "0" to "15", in the order of `BIBLE_KEYS`. */
  bible: Record<string, BibleEntry[]>;
  memories: MemoryRecord[];
  knowledge: KnowledgeEntry[];
  scenes: PastScene[];
  imports: Fields[];
  activity: Fields[];
  timeline: RpTimelineEvent[];
  settings: RpSettings;
}

export interface RpSettings extends Fields {
  pov: string;
  grammar: string;
  length: string;
  creativity: string;
  variety: string;
  /** The Scene Flow record as read; `sceneFlow` is the one that its screen replaces. */
  flow: unknown;
  sceneFlow: Fields;
  sceneFlowRevision: number;
  /** Numbers as text; empty when unset. */
  temperature: string;
  topP: string;
}

export interface StoryDate extends Fields {
  phase: string;
  mode?: string;
  era?: string;
  storyTime?: string;
  accuracy?: string;
  manualPhase?: boolean;
  manualAfterTurns?: number;
}

/** Who the member plays. All six texts are kept with the RP. */
export interface RpPersona extends Fields {
  id: string;
  name: string;
  role?: string;
  shortDescription?: string;
  notes?: string;
  background?: string;
}

export interface StoryThread extends Fields {
  title: string;
}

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

export interface KnowledgeEntry extends BibleEntry {
  /** The stored list it belongs to; a new entry without one goes where its `kind` says. */
  _category?: KnowledgeCategory;
  kind?: string;
  classification?: string;
  revision?: string;
}

export type KnowledgeCategory = "facts" | "beliefs" | "suspicions" | "theories" | "open_questions";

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
