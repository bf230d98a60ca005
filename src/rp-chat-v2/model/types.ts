import type { Backend } from "../../backend/client";
import type { LoadedRp } from "../../backend/transport/records";
import type { DurableStore } from "../../kit/durable-store";
import type { PageLocks } from "../../kit/page-locks";
import type { Fields } from "../../kit/read";
import type { Store } from "../../kit/storage";
import type { LatestTurnIds } from "./attempts";
import type { Presence, RpData } from "./story-data";

/** The turns of the open RP. A read, a choice or an edit replaces the whole bundle. */
export interface RpTurnBundle {
  readonly id: string;
  readonly owner: string;
  /** Says only whether the story has changed. */
  readonly revision: string | number;
  readonly derivationStatus: string;
  readonly turns: readonly RpTurn[];
  /** These four are empty in a story that is kept on the service. */
  readonly derived: readonly Fields[];
  readonly manualFacts: readonly Fields[];
  readonly outbox: readonly Fields[];
  readonly activity: readonly Fields[];
}

export interface RpTurn {
  readonly id: string;
  /** The member's message. Null if the AI continued without one. */
  readonly prompt: {
    readonly id: string;
    readonly content: string;
    /** The persona's name at that time. */
    readonly sentAs?: string;
    /** The id of the request that sent it. */
    readonly requestId?: string;
  } | null;
  /** Counts the edits of the message. Always 0 in a story that is kept on the service. */
  readonly promptRevision: number;
  readonly variants: readonly RpVariant[];
  readonly displayedVariantId: string | null;
  /** Set on every turn but the last, which stays open to further replies. */
  readonly committedVariantId: string | null;
}

export interface RpVariant {
  readonly id: string;
  readonly content: string;
  /** The message's revision that this reply answers. */
  readonly promptRevision: number;
  readonly events: readonly Fields[];
  /** The row as the service has it. A story that is kept in the browser has none. */
  readonly raw?: Fields;
}

export interface ControllerState {
  /** The last four occur only in a story that is kept in the browser. */
  readonly phase:
    | "closed"
    | "provisional"
    | "generating"
    | "committing"
    | "saving"
    | "reconciling"
    | "recovery-required";
  readonly bundle: RpTurnBundle | null;
  /** The last failure of a turn, a choice, an edit or a deletion. `retry` of the model repeats what failed. */
  readonly error: string | null;
  readonly derivationStatus: string;
  /** While a reply is written: the turn it is for, or "next-saved-turn". */
  readonly generationTurnId?: string;
}

export interface RpController {
  readonly state: ControllerState;
  /** The request that is running. */
  readonly active: RunningRequest | null;
  /** A request that got no answer, and has to be repeated unchanged. */
  readonly pendingContinuation: { readonly kind: TurnKind; readonly content: string } | null;
  latest(): RpTurn | undefined;
  generationView(): { turnId: string | undefined; kind: "typing" | "candidate"; showCandidate: boolean };
  selectVariant(id: string): Promise<void>;
  cancel(): void;
  editLatestUser(content: string): Promise<boolean>;
  editLatestAi(content: string): Promise<boolean>;
}

export interface RunningRequest {
  readonly id: string;
  /** The member's message that is being sent. It stays in the draft until it is saved. */
  readonly message: string;
  /** The ids of the hidden commands that are sent with it. */
  readonly commands?: readonly string[];
}

/** A message of the member ("user"), another reply to the latest turn, or a reply without a message ("ai"). */
export type TurnKind = "user" | "regenerate" | "ai";

export interface AutofillResult {
  completed?: true;
  pending?: true;
  message: string;
}

/**
 * One saved RP. Listen to changes with `on`. Don't hold on to `data`, `rp` or `controller.state`: each read of the RP
 * replaces them.
 */
export interface ConnectedRpModel {
  readonly texts: StoryTexts;
  /** The story is kept in this browser only. Pictures can't be uploaded, nor characters taken from the account. */
  readonly isLocal: boolean;
  /** The member who has opened it. */
  readonly memberId: string;
  readonly activeId: string;
  readonly bundle: LoadedRp;
  readonly rp: RpTurnBundle;
  readonly data: RpData;
  readonly controller: RpController;
  /** The forms and editors that are being saved, by the names of their drafts in `data.formDrafts`. */
  readonly saving: Set<string>;
  /** The current name of a draft. It changes when a new memory gets its id from the service. */
  draftName?(name: string): string;
  /** A message that is in the story already, but stays in the draft until it has its reply. */
  readonly unanswered?: string;
  /** A message failed, and the member has changed it in the composer since. Retry would send the old text. */
  readonly isReworded?: boolean;

  /** Reads the RP for the signed-in member. Fails with the sentence to show. */
  init(): Promise<ConnectedRpModel>;
  on(listener: () => void): () => void;
  emit(): void;
  /** Reads the RP again. If this fails, it is read before the next reply is requested. */
  refresh(): Promise<void>;
  /** Reads the RP again, too, but a failure has no consequences. */
  reconcile(): Promise<void>;
  /** Opens another RP; with the id of the open one, reads it again and drops what was not saved. */
  open(id: string): Promise<void>;
  /** Begins a new story. Only for stories in the browser: a saved RP begins with a scenario and a Persona. */
  start(date?: { mode: string; era: string }): Promise<void>;

  set<Field extends keyof RpData, Given extends RpData[Field]>(
    field: Field,
    value: Given & Known<RpData[Field], Given>,
  ): void;
  /**
   * Saves what has changed since the last confirmed state. Fails with the sentence to show. Without a connection it
   * fails with `SavedLater`: the changes are kept on this device, and are saved automatically once the connection is
   * back.
   */
  save(): Promise<true>;
  /**
   * Makes one change and saves it. Returns "later" if there is no connection: the change is kept and saved
   * automatically, so don't make it again. `texts` has a sentence for each outcome. If the service refuses the change,
   * it is undone, and anything that was changed in the meantime stays.
   */
  change(make: (data: RpData) => void): Promise<"saved" | "later">;
  /** Settles when nothing is being saved any more. Wait for it before you write to this RP in another way. */
  waitForWrites(): Promise<void>;
  /** Whether the server has confirmed every change. */
  readonly isSaved: boolean;
  /** Whether a change is kept here until it can be saved. A change that was refused is undone, and doesn't wait. */
  readonly isWaiting: boolean;
  /** Keeps everything on this device that would be lost with the page. Returns whether there was room for it. */
  keepUnsaved(): boolean;
  /** Keeps what is typed and not yet sent or submitted. Never fails. */
  persist(): void;
  /** The time of day in the story. */
  phase(): string;
  presence(character: Fields, scene: Fields): Presence;
  /** Whether a character is in the scene. Undefined if the story doesn't say. */
  present(character: Fields): boolean | undefined;
  log(...entry: unknown[]): void;
  putManualFact(key: string, value?: unknown): void;

  /**
   * Asks for a reply. Returns true when it is saved; otherwise `controller.state.error` says why not. A story that is
   * kept in the browser throws if this step isn't possible now.
   */
  run(kind: TurnKind, content?: string): Promise<boolean>;
  /**
   * Repeats what failed last; without a failure, asks for a fresh reply to the latest turn. An edit, a deletion or a
   * choice can't be repeated if the story has gone on elsewhere: then this throws.
   */
  retry(): Promise<boolean>;
  /** What the button under the latest turn asks for: another reply, or the first one if the message has none yet. */
  freshReplyKind(): "regenerate" | "ai";
  selectVariant(id: string): Promise<void>;
  editLatest(actor: "user" | "ai", content: string): Promise<boolean>;
  /**
   * Deletes a message and all that follow it. Throws if the story has gone on since the member was asked: they would
   * lose messages that they haven't seen. `latestSeen` is the latest turn that they saw then, by default the current
   * one.
   */
  deleteFrom(messageId: string, latestSeen?: LatestTurnIds): Promise<true>;
  /** Copies the RP up to a turn (the latest by default) and opens the copy. */
  clone(turnIndex?: number | null): Promise<void>;

  /** Autofill: fills a section with what the story tells. `category` is one of the World Bible's. */
  rebuild(target: string, category?: string | null): Promise<AutofillResult>;

  exportBackup(): Fields;
  /** The backup as it can be restored. Fails with the sentence to show. */
  validateBackup(file: unknown): Fields;
  /** Opens the backup as a new story, and returns its id. */
  restoreBackup(backup: unknown): Promise<string>;
}

/** The sentences that depend on where stories are kept: on the service, or in the browser. */
export interface StoryTexts {
  saved: string;
  /** For changes that wait for the connection. */
  later: string;
  entrySaved: string;
  /** The question before these messages are deleted. `replies` counts all saved replies among them, shown or not. */
  deletionQuestion(gone: { visible: number; replies: number }): string;
  deleted: string;
  /** The button that saves an edited message, and the notice after a reply was edited. */
  saveEdit: string;
  replyEdited: string;
  /** The question before a story is copied, and the notices afterwards. */
  copyQuestion: string;
  copied: string;
  partlyCopied: string;
  reloaded: string;
}

/** A value with fields that the story doesn't know doesn't compile. They would be lost at the next read. */
type Known<Value, Given> = Exclude<keyof Given & string, keyof Value> extends never ? unknown : never;

/** The changes are kept on this device, since there is no connection. */
export class SavedLater extends Error {}

/** What the model works with. A page only gives `rpId` and `backend`. The others have defaults, which tests replace. */
export interface RpModelParts {
  backend: RpBackend | undefined;
  rpId: string | null | undefined;
  /** Where the composer's text is kept in this tab; null keeps it nowhere. */
  storage?: Store | null;
  /** Where unconfirmed changes and typed words are kept, so that they outlast the tab. */
  device?: DurableStore;
  /** Tells which other pages are still open. */
  pages?: PageLocks;
  health?: RpHealth;
  newId?: () => string;
  now?: () => Date;
  sleep?: (ms: number) => Promise<void>;
  /** Does the work once the member pauses in typing. */
  atPause?: (work: () => void) => void;
  /** Does the work some time after the last save. */
  onceSaved?: (work: () => void) => void;
  /** Runs the work when no other tab of this browser is running work of the same name. */
  oneAtATime?: <Result>(name: string, work: () => Promise<Result>) => Promise<Result>;
  /** Called with a sentence for each step of an autofill job. */
  onJob?: (message: string) => void;
}

export type RpBackend = Pick<Backend, "requireUser" | "edge" | "rpc" | "generate">;

/** Reports failures that must not go unnoticed. Each method runs the work and returns its result. */
export interface RpHealth {
  /** Counts as a failure unless the work returns true. */
  turn(operation: "send" | "reroll" | "continue", work: () => Promise<boolean>): Promise<boolean>;
  /** The work returns whether the draft was kept. */
  draft(work: () => boolean): boolean;
}
