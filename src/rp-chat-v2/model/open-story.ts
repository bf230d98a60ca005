import { type LoadedRp, loadedRp } from "../../backend/transport/records";
import { jsonCopy } from "../../kit/json";
import { type Fields, recordOf, recordsOf, textOf } from "../../kit/read";
import type { Drafts } from "./drafts";
import { withKnownIds } from "./known-rows";
import { knownMemories, type Unanswered } from "./memories";
import { laidOver } from "./save-plan";
import type { RpData, StoryState } from "./story-data";
import { readStory } from "./story-state";
import { savedTurns, withDisplayed } from "./turns";
import type { RpTurn, RpTurnBundle } from "./types";
import { hasChanges, type UnsavedWorks, unsavedIn, WRITABLE } from "./unsaved-work";

/** The one RP that the page holds: its turns, the story state, and what of it the server has confirmed. */
export class OpenStory {
  id: string;
  loaded: LoadedRp = loadedRp({ conversation: {} });
  rp: RpTurnBundle;
  data: RpData = { ...readStory({}), ...nothingUnsent(), draft: "" };
  /** The story state as last read or confirmed. A save writes the difference. */
  synced: StoryState = readStory({});
  readonly unanswered: Unanswered = new Map();

  readonly #drafts: Drafts;
  readonly #works: UnsavedWorks;
  readonly #listeners = new Set<() => void>();

  constructor(id: string, drafts: Drafts, works: UnsavedWorks) {
    this.id = id;
    this.#drafts = drafts;
    this.#works = works;
    this.rp = turnBundle(id, {});
  }

  /** What an earlier page could not save counts as changed here, so that the next read is laid under it. */
  resume(): void {
    const { base, mine, sent } = this.#works.takeUp(this.id);
    const formDrafts = this.#drafts.readForms(this.id);
    this.synced = { ...readStory({}), ...base };
    this.data = { ...readStory({}), ...jsonCopy(mine), ...nothingUnsent(), draft: "", formDrafts };
    const known = new Set(base.memories?.map(({ id }) => id));
    const added = mine.memories?.filter(({ id }) => !known.has(id)) ?? [];
    // The page may have closed in the midst of saving them.
    for (const memory of [...added, ...sent]) this.unanswered.set(memory.id, memory);
  }

  get #unsaved() {
    return unsavedIn(this.synced, this.data, this.unanswered.values());
  }

  get isSaved(): boolean {
    return !hasChanges(this.#unsaved);
  }

  get latest(): RpTurn | undefined {
    return this.rp.turns.at(-1);
  }

  /** The same RP read again. Changes that could not be saved yet stay; everything else is as it was read. */
  take(loaded: LoadedRp): void {
    const read = withKnownIds(this.synced, readStory(loaded.rawBundle));
    this.synced.memories = knownMemories(this.synced.memories, this.data.memories, read.memories, this.unanswered);
    this.#show(loaded, read, laidOver(WRITABLE, this.synced, this.data, read), this.data);
  }

  /** Another RP, or the same one with nothing left but what was never sent. */
  open(id: string, loaded: LoadedRp): void {
    this.unanswered.clear();
    if (id === this.id) {
      const read = readStory(loaded.rawBundle);
      this.#show(loaded, read, read, this.data);
      return;
    }
    this.id = id;
    this.resume();
    this.take(loaded);
  }

  #show(loaded: LoadedRp, read: StoryState, state: StoryState, unsent: Unsent): void {
    const { commands, formDrafts } = unsent;
    const draft = unsent.draft || this.#drafts.read(this.id);
    this.loaded = loaded;
    this.rp = turnBundle(this.id, loaded.rawBundle);
    this.data = { ...jsonCopy(state), commands, formDrafts, draft, suggestions: [] };
    this.synced = read;
  }

  /** Shows another reply of the latest turn. */
  display(variantId: string | null): void {
    this.rp = { ...this.rp, turns: withDisplayed(this.rp.turns, variantId) };
  }

  /** Rows that the server has confirmed, while the RP itself can't be read. */
  append(rows: readonly Fields[]): void {
    const bundle = this.loaded.rawBundle;
    this.loaded = { ...this.loaded, rawBundle: { ...bundle, messages: [...recordsOf(bundle.messages), ...rows] } };
    this.rp = turnBundle(this.id, this.loaded.rawBundle);
  }

  /** A document that the server has confirmed takes the place of the one that was read. */
  confirm(type: string, payload: Fields): void {
    const bundle = this.loaded.rawBundle;
    this.loaded = {
      ...this.loaded,
      rawBundle: { ...bundle, state: { ...recordOf(bundle.state), [type]: payload } },
    };
  }

  keepDraft(): boolean {
    const areFormsKept = this.#drafts.keepForms(this.id, this.data.formDrafts);
    return this.#drafts.keep(this.id, this.data.draft) && areFormsKept;
  }

  keepUnsaved(): boolean {
    return this.#works.keep(this.id, this.#unsaved);
  }

  on(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  emit(): void {
    for (const listener of this.#listeners) listener();
  }
}

type Unsent = Pick<RpData, "commands" | "formDrafts" | "draft">;
const nothingUnsent = () => ({ commands: [], formDrafts: {}, suggestions: [] });

function turnBundle(id: string, bundle: Fields): RpTurnBundle {
  const conversation = recordOf(bundle.conversation);
  return {
    id,
    owner: textOf(conversation.user_id),
    revision: textOf(conversation.updated_at),
    derivationStatus: textOf(recordOf(recordOf(bundle.state).scene).continuity_status) || "unknown",
    turns: savedTurns(recordsOf(bundle.messages)),
    derived: [],
    manualFacts: [],
    outbox: [],
    activity: [],
  };
}
