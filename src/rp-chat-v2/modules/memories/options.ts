import type { EditorDrafts } from "../frame/field-values";
import type { ListView } from "../frame/list-view";
import type { MemoryEngineStatus } from "./engine";
import type { MEMORY_CATEGORY, StoryMemory } from "./records";

export interface MemoriesData {
  memories?: unknown;
  engine?: MemoryEngineStatus | null;
  people?: unknown;
  /** Records that a memory can be linked to: `id`, `label` and whatever the host needs to open them. */
  linkables?: unknown;
}

export interface MemoriesOptions extends MemoriesData {
  /** The engine's panel calls itself an example, unless this is false. */
  previewMode?: boolean;
  /** Whether autofill is only simulated. The question before it says so. */
  isSimulated?: boolean;
  assetBase?: string;
  showShell?: boolean;
  /** Keeps the text of editors that were closed without saving. */
  drafts?: EditorDrafts;
  /** Keeps the search and the filters of the list. */
  list?: ListView;
  /** Returns false to refuse, or `{ memory }` with what was stored. */
  onSaveMemory: (
    memory: StoryMemory,
    /** `opened` is the memory as the member has seen it. */
    change: { mode: "create" | "edit"; opened: StoryMemory | null },
  ) => unknown;
  onDeleteMemory: (memory: StoryMemory) => unknown;
  onAutofill: (request: { category: typeof MEMORY_CATEGORY; mode: "update" | "rebuild" }) => unknown;
  onOpenLink: (record: unknown) => unknown;
  onBack: () => unknown;
  onNavigate?: (area: string) => unknown;
}

export interface MemoriesHandle {
  updateData(next: MemoriesData): void;
  getMemories(): StoryMemory[];
  showView(name: string): void;
  destroy(): void;
}
