import type { Backend } from "../../backend/client";
import type { LoadedRp } from "../../backend/transport/records";
import type { LastingStore } from "../../kit/lasting-store";
import type { OpenPages } from "../../kit/open-pages";
import type { Fields } from "../../kit/read";
import type { Store } from "../../kit/storage";
import type { Seen } from "./attempts";
import type { Presence, RpData } from "./story-data";

/** The exchanges of the open RP. A read, a choice or an edit puts a new bundle in place of the old one. */
export interface RpTurnBundle {
  readonly id: string;
  readonly owner: string;
  /** Says only whether the story has changed. */
  readonly revision: string | number;
  readonly derivationStatus: string;
  readonly turns: readonly RpTurn[];
  readonly derived: readonly Fields[];
  readonly manualFacts: readonly Fields[];
  readonly outbox: readonly Fields[];
  readonly activity: readonly Fields[];
}

export interface RpTurn {
  readonly id: string;
  /** Null when the AI continued without a message of the member. */
  readonly prompt: {
    readonly id: string;
    readonly content: string;
    /** What the persona was called by then. */
    readonly sentAs?: string;
  } | null;
  readonly promptRevision: number;
  readonly variants: readonly RpVariant[];
  readonly displayedVariantId: string | null;
  /** Set on every turn but the last, which stays open to further replies. */
  readonly committedVariantId: string | null;
}

export interface RpVariant {
  readonly id: string;
  readonly content: string;
  readonly promptRevision: number;
  readonly events: readonly Fields[];
  /** The service's own row, in a story that comes from there. */
  readonly raw?: Fields;
}

export interface ControllerState {
  /** The last three are those of a story that is kept in the browser. */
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
  /** What was sent without an answer, and has to be repeated as it was. */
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
  /** The member's words that are on their way. They stay in the draft until they are saved. */
  readonly message: string;
  /** The ids of the hidden commands that go with it. */
  readonly commands?: readonly string[];
}

/** The member's message, one more reply to the latest turn, or a reply without a message. */
export type TurnKind = "user" | "regenerate" | "ai";

export interface AutofillResult {
  completed?: true;
  pending?: true;
  message: string;
}

/**
 * One saved RP. Listen with `on`; read `data`, `rp` and `controller.state` afresh each time, since a read of the RP
 * replaces them.
 */
export interface ConnectedRpModel {
  readonly words: StoryWords;
  /** The story lives in this browser alone: there is no service to take pictures, or to lend characters. */
  readonly isLocal: boolean;
  /** Who opened it. */
  readonly memberId: string;
  readonly activeId: string;
  readonly bundle: LoadedRp;
  readonly rp: RpTurnBundle;
  readonly data: RpData;
  readonly controller: RpController;
  /** The forms and editors that are being saved, by the names under which their words wait. */
  readonly saving: Set<string>;
  /** A message that the story holds and the draft still keeps, until it has its reply. */
  readonly unanswered?: string;
  /** What failed was a message, and the draft has other words by now: Retry would send the old ones. */
  readonly isReworded?: boolean;

  /** Reads the RP for the signed-in member. Fails with the sentence to show. */
  init(): Promise<ConnectedRpModel>;
  on(listener: () => void): () => void;
  emit(): void;
  refresh(): Promise<void>;
  reconcile(): Promise<void>;
  /** Opens another RP; with the id of the open one, reads it again and drops what was not saved. */
  open(id: string): Promise<void>;
  /** Begins a story of its own. Fails where a new RP begins with a scenario and a Persona. */
  start(date?: { mode: string; era: string }): Promise<void>;

  set<Field extends keyof RpData, Given extends RpData[Field]>(
    field: Field,
    value: Given & Known<RpData[Field], Given>,
  ): void;
  /**
   * Writes what changed since the last confirmed state. Fails with the sentence to show; with `SavedLater` when there
   * is no connection: then the changes are kept on this device, and go by themselves once it is back.
   */
  save(): Promise<true>;
  /**
   * Makes one change and saves it. "later" means that it is kept and goes by itself, as above; `words` has the sentence
   * for each. When it is refused, just this change is taken back, row by row, whatever else has changed since.
   */
  change(make: (data: RpData) => void): Promise<"saved" | "later">;
  /** Settles when nothing is being saved any more: wait for it before anybody else writes to this RP. */
  written(): Promise<void>;
  /** Whether the server has confirmed every change. */
  readonly isSaved: boolean;
  /** Whether a change of the member is kept here until it can be saved. One that was taken back is not. */
  readonly isWaiting: boolean;
  /** Keeps on this device whatever would be lost with the page, and returns whether it could. */
  keepUnsaved(): boolean;
  /** Keeps what is typed and not yet sent or submitted. Never fails. */
  persist(): void;
  phase(): string;
  presence(character: Fields, scene: Fields): Presence;
  present(character: Fields): boolean | undefined;
  log(...entry: unknown[]): void;
  putManualFact(key: string, value?: unknown): void;

  /**
   * True when the reply is saved and read; else `controller.state.error` says why not. A story in the browser fails
   * when the step isn't possible now.
   */
  run(kind: TurnKind, content?: string): Promise<boolean>;
  /**
   * Repeats what failed last; without a failure, asks for a fresh reply to the latest turn. Fails when the story has
   * gone on elsewhere, so that a change of its messages can't be repeated.
   */
  retry(): Promise<boolean>;
  /** What the button under the latest turn asks for: a message without a reply wants its first one, not another. */
  freshReplyKind(): "regenerate" | "ai";
  selectVariant(id: string): Promise<void>;
  editLatest(actor: "user" | "ai", content: string): Promise<boolean>;
  /**
   * Only as long as the story hasn't gone on since the member was asked. `counted` is the latest turn that they saw
   * then, or else the one that they see now.
   */
  deleteFrom(messageId: string, counted?: Seen): Promise<true>;
  /** Copies the RP up to a turn (the latest by default) and opens the copy. */
  clone(turnIndex?: number | null): Promise<void>;

  rebuild(target: string, category?: string | null): Promise<AutofillResult>;

  exportBackup(): Fields;
  /** The backup as it can be restored. Fails with the sentence to show. */
  validateBackup(file: unknown): Fields;
  /** Opens the backup as a story of its own, and answers its id. */
  restoreBackup(backup: unknown): Promise<string>;
}

/** What a build says of where its stories are kept. */
export interface StoryWords {
  saved: string;
  /** Of changes that wait for the connection. */
  later: string;
  entrySaved: string;
  /** The question before these messages are deleted. `candidates` counts all saved replies among them, shown or not. */
  deletionQuestion(gone: { visible: number; candidates: number }): string;
  deleted: string;
  /** What the button of an edited message says, and what became of an edited reply. */
  saveEdit: string;
  replyEdited: string;
  /** The question before a story is copied, and what became of it. */
  copyQuestion: string;
  copied: string;
  partlyCopied: string;
  reloaded: string;
}

/** A value without fields that the story doesn't know: they would be lost at the next read. */
type Known<Value, Given> = Exclude<keyof Given & string, keyof Value> extends never ? unknown : never;

/** The changes are kept on this device, since there is no connection. */
export class SavedLater extends Error {}

/** What the model works with. Only `rpId` and `backend` are the page's to choose; the others have their defaults. */
export interface RpModelPartners {
  backend: RpBackend | undefined;
  rpId: string | null | undefined;
  /** Where the composer's text is kept in this tab; null keeps it nowhere. */
  storage?: Store | null;
  /** Where changes wait that the server hasn't confirmed, and words that outlast the tab. */
  device?: LastingStore;
  /** Tells which other pages are still open. */
  pages?: OpenPages;
  health?: RpHealth;
  newId?: () => string;
  now?: () => Date;
  sleep?: (ms: number) => Promise<void>;
  /** Does the work once the member pauses in typing. */
  atPause?: (work: () => void) => void;
  /** Does the work some time after the last save. */
  onceSaved?: (work: () => void) => void;
  /** Keeps the saves of other tabs apart from those of this one. */
  oneAtATime?: <Result>(name: string, work: () => Promise<Result>) => Promise<Result>;
  /** Hears how an autofill job goes. */
  onJob?: (message: string) => void;
}

export type RpBackend = Pick<Backend, "requireUser" | "edge" | "rpc" | "generate">;

/** Watches over what must not fail unnoticed. Each runs the work and passes its result on. */
export interface RpHealth {
  /** Done only when the work comes to true. */
  turn(operation: "send" | "reroll" | "continue", work: () => Promise<boolean>): Promise<boolean>;
  /** The work returns whether the draft was kept. */
  draft(work: () => boolean): boolean;
}
