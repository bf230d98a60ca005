import type { ListView } from "../frame/as-left";
import type { TypedWords } from "../frame/typed";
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
  /** As the member has seen it. */
  previous: CastMember;
}

export interface CastOptions {
  showShell?: boolean;
  rpId?: string;
  assetBaseUrl?: string;
  characters?: readonly unknown[] | null | false;
  /** Where half-written editors wait. */
  words?: TypedWords;
  /** Keeps what the list shows. */
  list?: ListView;
  /** The member has turned to this character, or back to the list. */
  onView?: (identity: string | null) => void;
  /** False refuses; `{ character }` is what was stored. */
  onSaveCharacter?: (character: CastMember, context: SaveContext) => unknown;
  onRemoveCharacter?: (character: CastMember, context: { rpId: string; scope: "rp" }) => unknown;
  /** `{ characters, selectedIdentityId }` is the new cast. */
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
