import type { EditorDrafts } from "../frame/field-values";
import type { ListView } from "../frame/list-view";
import type { CAST_CATEGORY, CastCounts, CastMember, ChooseCharactersRequest } from "./cast";

export interface CastRequest {
  rpId: string;
  category: typeof CAST_CATEGORY;
  mode: "update_missing" | "rebuild_category";
}

export interface SaveContext {
  mode: "update";
  scope: "rp";
  rpId: string;
  /** The character as the member has seen them. */
  previous: CastMember;
}

export interface CastOptions {
  showShell?: boolean;
  rpId?: string;
  assetBaseUrl?: string;
  characters?: readonly unknown[] | null | false;
  /** Keeps the text of editors that were closed without saving. */
  drafts?: EditorDrafts;
  /** Keeps the search and the filters of the list. */
  list?: ListView;
  /** Called when the member opens a character, and with null when they go back to the list. */
  onView?: (identity: string | null) => void;
  /** Returns false to refuse, or `{ character }` with what was stored. */
  onSaveCharacter?: (character: CastMember, context: SaveContext) => unknown;
  onRemoveCharacter?: (character: CastMember, context: { rpId: string; scope: "rp" }) => unknown;
  /** Returns the new cast as `{ characters, selectedIdentityId }`. */
  onOpenChooseCharacters?: (request: ChooseCharactersRequest) => unknown;
  onAutofill?: (request: CastRequest) => unknown;
  onGeneratePortrait?: (character: CastMember) => unknown;
  onOpenCharacterStudio?: (character: CastMember) => unknown;
  onOpenWorldBible?: (of: { character: CastMember; identityId: string | null }) => unknown;
  onOpenRelationships?: (character: CastMember) => unknown;
  onOpenMemories?: (character: CastMember) => unknown;
  onOpenTimeline?: (character: CastMember) => unknown;
  onNavigateSection?: (title: string) => unknown;
  onNavigateApp?: (title: string) => unknown;
}

export interface CastHandle {
  /** `shown` is the character that a narrow screen shows; null for the list. */
  updateData(next: { characters?: readonly unknown[]; rpId?: string; shown?: string | null }): void;
  getState(): {
    characters: CastMember[];
    selected: string | null;
    presence: string;
    query: string;
    counts: CastCounts;
  };
  destroy(): void;
}
