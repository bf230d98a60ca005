import { OWNER_KEY } from "../../backend/transport/account-data";
import { storedMemberId } from "../../backend/transport/session-storage";
import { openOrReturn } from "../../chrome/back/history-trail";
import { draw, html, type Markup } from "../../kit/html";
import { pageDialog } from "../../kit/page-dialog";
import { partOf } from "../../kit/part-of";
import { type Fields, textOf } from "../../kit/read";
import { type StatusState, say } from "../../kit/status";
import { nothingUnsaved } from "../../kit/typed-work";
import type { Changes } from "./changes";
import { decorativeHeader, type HeaderWords } from "./decorative-header";
import type { DraftDesk } from "./draft-desk";
import { type DraftListWords, showDrafts } from "./draft-list";
import type { KeptDraft } from "./kept-draft";
import { leavesWithMember } from "./leaves-with-member";
import type { CreationKind, Method } from "./methods";
import { JOINED, type Joining, type SavedVersions } from "./newer-version";
import { signedOut } from "./signed-out";
import { whoseSheet } from "./whose-sheet";

/** What a creator page says of its draft. */
export interface DraftWords {
  /** In the status line, while the device refuses the draft. */
  notKept: string;
  /** Why the member can't go on, or save a copy, without room on the device. */
  noRoom: string;
  noRoomForCopy: string;
  copied: readonly [title: string, text: string];
  /** An empty draft isn't worth a copy. Pages that say nothing here copy it all the same. */
  empty?: readonly [title: string, text: string];
  untitled: string;
  drafts: DraftListWords;
  header: HeaderWords;
  /** In the status line: who sees the draft, and what stands there once the page is open. */
  privacy?: string;
  ready?: string;
}

/** The creation that a page writes on. */
export interface OnPage<Draft extends Fields = Fields> {
  kind: CreationKind;
  method: Method;
  draft: KeptDraft<Draft>;
  desk: DraftDesk;
  versions: SavedVersions;
  /** What came of it when the page caught up with the saved version, before it showed the draft. */
  joining: Joining;
  /** Under which the device has the draft, and what was saved. Another tab may write there. */
  keys: readonly string[];
  listKey: string;
  headerKey: string;
}

export interface DraftPageParts extends OnPage {
  words: DraftWords;
  /** Shows the draft as it is now. */
  show(draft: Fields): void;
}

export interface DraftPage {
  /** For what is being typed: the device gets it in the next pause. */
  enter(changes: Changes): void;
  /** `done` is what the page says of it once it is kept. */
  change(changes: Changes, done?: string): boolean;
  /** How often something was written here: whoever waits can tell whether that went on. */
  changes(): number;
  /** Shows the draft as it is now, after newer words have joined it. */
  refresh(): void;
  /** Leaves for another page once the device has everything, and else says why not. */
  leaveFor(address: string, words?: { done?: string; noRoom?: string }): void;
  /** Whoever was writing has signed out, and nobody has written since. The page says so, and leads to signing in. */
  isLeft(): boolean;
  explain(title: string, ...texts: readonly string[]): void;
  /** In the status line. */
  say(text: string | Markup, state?: StatusState): void;
}

/**
 * The part of a creator page that is the same everywhere: its draft, the copies of it, and what the page says of them.
 */
export function draftPage(root: HTMLElement, parts: DraftPageParts): DraftPage {
  const { kind, method, draft, desk, versions, keys, listKey, words } = parts;
  const status = partOf(root, "#draft-status-text");
  const dialog = pageDialog();
  const whose = whoseSheet(root, { desk, versions, dialog, openDrafts, signedOut: tellSignedOut });
  const header = decorativeHeader(parts.headerKey);
  const explain = (title: string, ...texts: readonly string[]) =>
    void dialog.show(title, html`${texts.map((text) => html`<p>${text}</p>`)}`);
  const { privacy = "Private draft" } = words;
  const kept = `Draft saved · ${privacy}`;
  const restored = `Draft restored · ${privacy}`;
  const ready = words.ready ?? (hasWords(draft.now()) ? restored : "Private draft · Ready");
  let changed = 0;
  let leftAt = -1;
  let pause: ReturnType<typeof setTimeout> | undefined;

  function tell(isKept: boolean, text = kept): boolean {
    clearTimeout(pause);
    if (isKept) nothingUnsaved(root);
    // That a creation is saved for good says more.
    if (isKept && text === kept && status.dataset.state === "done") return true;
    // What comes with every pause isn't read out to those who hear the page.
    status.ariaLive = isKept && text === kept ? "off" : "polite";
    say(status, isKept ? text : words.notKept, isKept ? "" : "failed");
    return isKept;
  }
  function show(now = draft.now()): void {
    parts.show(now);
    whose.show(now);
  }
  function change(changes: Changes, done?: string): boolean {
    changed += 1;
    const isKept = tell(draft.change(changes), done);
    whose.show(draft.now());
    return isKept;
  }
  function keepAll(): boolean {
    const isKept = tell(draft.settle());
    whose.show(draft.now());
    return isKept;
  }
  function enter(changes: Changes): void {
    changed += 1;
    draft.note(changes);
    if (changes.has("title")) whose.show(draft.now());
    clearTimeout(pause);
    pause = setTimeout(keepAll, 320);
    if (status.dataset.state === "failed") return;
    status.ariaLive = "off";
    say(status, "Saving draft…");
  }

  function saveCopy(): void {
    const now = draft.now();
    if (!keepAll()) explain("Storage unavailable", words.noRoom);
    else if (words.empty && !textOf(now.title).trim() && !textOf(now.description).trim()) explain(...words.empty);
    else if (!change(new Map()) || !desk.keep()) explain("Storage unavailable", words.noRoomForCopy);
    else explain(...words.copied);
  }

  function openDrafts(): void {
    showDrafts(dialog, {
      kind,
      method,
      desk,
      words: words.drafts,
      untitled: words.untitled,
      keepAll,
      noRoom: () => explain("Storage unavailable", words.noRoom),
      resumed() {
        const joining = versions.catchUp();
        whose.expect(draft.now());
        show();
        tell(true, JOINED[joining] || restored);
      },
    });
  }

  partOf(root, "#save-draft").addEventListener("click", saveCopy);
  partOf(root, "#drafts-open").addEventListener("click", openDrafts);
  partOf(root, "#options-open").addEventListener("click", () => header.openOptions(dialog, words.header));

  function tellSignedOut(): void {
    leftAt = changed;
    status.ariaLive = "polite";
    say(status, "");
    draw(status, signedOut());
  }
  /** What another device has saved comes to this one while the page is open. */
  function catchUp(): void {
    draft.settle();
    const said = JOINED[versions.catchUp()];
    show();
    if (said) tell(true, said);
  }
  window.addEventListener("storage", ({ key }) => {
    if (key === null || key === listKey) catchUp();
    else if (keys.includes(key) || key === OWNER_KEY) show();
  });
  // Browsers put into the fields of a page that they bring back what stood there when it was left.
  window.addEventListener("pageshow", ({ persisted }) => (persisted ? catchUp() : show()));
  // Whoever leaves in the middle of a word takes it along.
  window.addEventListener("pagehide", () => void draft.settle());
  document.addEventListener("visibilitychange", () => void draft.settle());
  window.addEventListener("beforeunload", (event) => {
    if (!draft.settle()) event.preventDefault();
  });

  leavesWithMember(root);
  say(status, JOINED[parts.joining] || ready);
  whose.show(draft.now());
  return {
    enter,
    change,
    refresh: () => show(),
    changes: () => changed,
    isLeft: () => leftAt === changed && storedMemberId() === null && status.querySelector("a") !== null,
    explain,
    say(text, state = "") {
      clearTimeout(pause);
      draft.settle();
      status.ariaLive = "polite";
      say(status, "", state);
      draw(status, html`${text}`);
    },
    leaveFor(address, { done, noRoom = words.noRoom } = {}) {
      if (!keepAll()) return explain("Storage unavailable", noRoom);
      tell(true, done);
      openOrReturn(address);
    },
  };
}

const hasWords = ({ title, description }: Fields): boolean => Boolean(textOf(title) || textOf(description));
