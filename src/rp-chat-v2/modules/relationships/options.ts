import type { EditorDrafts } from "../frame/field-values";
import type { ListView } from "../frame/list-view";
import type { CharacterIdentity, RelationshipPair, RelationshipRequest } from "./pairs";

export interface PairContext {
  rpId: string;
  scope: "current_rp";
}

export interface SavePairContext extends PairContext {
  pairId: string;
  mode: "create" | "update";
  expectedRevision: unknown;
  /** The pair as the member has seen it. A new pair has none. */
  opened?: RelationshipPair;
  source: "manual";
  syncWorldBible: true;
}

export interface RemovedPair {
  pairId: string;
  participants: readonly [string, string];
  revision: unknown;
}

export interface RelationshipsOptions {
  rpId?: string;
  characters?: readonly unknown[];
  relationships?: readonly unknown[];
  selectedPairId?: string;
  showShell?: boolean;
  /** Keeps the text of editors that were closed without saving. */
  drafts?: EditorDrafts;
  /** Keeps the search and the filters of the list. */
  list?: ListView;
  /** Called when the member opens a pair, and with null when they go back to the list. */
  onView?: (pairId: string | null) => void;
  /** Returns false to refuse, or `{ relationship }` with what was stored. */
  onSaveRelationship?: (pair: RelationshipPair, context: SavePairContext) => unknown;
  onRemoveRelationship?: (pair: RemovedPair, context: { rpId: string }) => unknown;
  onAutofill?: (request: RelationshipRequest) => unknown;
  onOpenWorldBible?: (pair: Partial<RemovedPair>, context: PairContext) => unknown;
  onOpenTimeline?: (pair: Partial<RemovedPair>, context: PairContext) => unknown;
  onNavigateSection?: (title: string, context: PairContext) => unknown;
  onNavigateApp?: (title: string, context: PairContext) => unknown;
}

export interface RelationshipsHandle {
  /** `shown` is the pair that a narrow screen shows; null for the list. */
  updateData(next: {
    characters?: readonly unknown[];
    relationships?: readonly unknown[];
    shown?: string | null;
  }): void;
  getSnapshot(): {
    characters: CharacterIdentity[];
    relationships: RelationshipPair[];
    selectedPairId: string | null;
  };
  destroy(): void;
}
