import { OWNER_KEY } from "../../backend/transport/account-data";
import { storedMemberId } from "../../backend/transport/session-storage";
import { openOrReturn } from "../../chrome/back/history-trail";
import { draw, html, type Markup } from "../../kit/html";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import { pageDialog } from "../../kit/page-dialog";
import { partOf } from "../../kit/part-of";
import { type Fields, textOf } from "../../kit/read";
import { type StatusState, say } from "../../kit/status";
import type { DraftDesk } from "../drafts/draft-desk";
import { NEWS, type News } from "../drafts/news";
import type { Changes } from "./changes";
import { clearOnSignOut } from "./clear-on-sign-out";
import type { CurrentDraft } from "./current-draft";
import { decorativeHeader, type HeaderTexts } from "./decorative-header";
import { draftHeading } from "./draft-heading";
import { type DraftListTexts, showDrafts } from "./draft-list";
import type { CreationKind, Method } from "./methods";
import { signedOutMessage } from "./signed-out";

/** A creator page's messages about its draft. */
export interface DraftTexts {
  /** In the status line, while the device has no room for the draft. */
  notKept: string;
  /** Why the member can't go on, or can't save a copy, when the device has no room. */
  noRoom: string;
  noRoomForCopy: string;
  copied: readonly [title: string, text: string];
  /** The message instead of a copy when the draft is empty. Without it, empty drafts are copied, too. */
  empty?: readonly [title: string, text: string];
  untitled: string;
  drafts: DraftListTexts;
  header: HeaderTexts;
  /** In the status line: who can see the draft, and the first message after the page opens. */
  privacy?: string;
  ready?: string;
}

/** The creation that a page edits. */
export interface EditedCreation<Draft extends Fields = Fields> {
  kind: CreationKind;
  method: Method;
  draft: CurrentDraft<Draft>;
  desk: DraftDesk;
  /** Whether the page has opened a newer version from another device. */
  news: News;
  /** The keys of the draft, and of the list of saved creations. Other tabs may change both. */
  keys: readonly string[];
  listKey: string;
  headerKey: string;
}

export interface DraftPageParts extends EditedCreation {
  texts: DraftTexts;
  /** Shows the draft as it is now. */
  show(draft: Fields): void;
}

export interface DraftPage {
  /** For a text that is being typed. It is stored when the member pauses. */
  enter(changes: Changes): void;
  /** `done` is the message once the change is stored. */
  change(changes: Changes, done?: string): boolean;
  /** Counts the changes made on this page, so that a save can tell whether the member went on writing. */
  changes(): number;
  /** Shows the draft again after it was replaced by a newer version. */
  refresh(): void;
  /** Stores everything and opens another page, or says why it can't. */
  leaveFor(address: string, texts?: { done?: string; noRoom?: string }): void;
  /** Whether the status line has a link to sign in: after a sign-out, until the member writes something. */
  hasSignInLink(): boolean;
  explain(title: string, ...texts: readonly string[]): void;
  /** Shows a message in the status line. */
  say(text: string | Markup, state?: StatusState): void;
}

/** What all creator pages have in common: the draft, its copies, and the messages about them. */
export function draftPage(root: HTMLElement, parts: DraftPageParts): DraftPage {
  const { kind, method, draft, desk, keys, listKey, texts } = parts;
  const status = partOf(root, "#draft-status-text");
  const dialog = pageDialog();
  const heading = draftHeading(root, { desk, dialog, openDrafts, signedOut: showSignedOut });
  const header = decorativeHeader(parts.headerKey);
  const explain = (title: string, ...texts: readonly string[]) =>
    void dialog.show(title, html`${texts.map((text) => html`<p>${text}</p>`)}`);
  const { privacy = "Private draft" } = texts;
  const kept = `Draft saved · ${privacy}`;
  const restored = `Draft restored · ${privacy}`;
  const ready = texts.ready ?? (hasText(draft.now()) ? restored : "Private draft · Ready");
  let changed = 0;
  let changedAtSignOut = -1;
  let pause: ReturnType<typeof setTimeout> | undefined;

  function showStatus(isKept: boolean, text = kept): boolean {
    clearTimeout(pause);
    if (isKept) markFieldsSaved(root);
    // “Saved to your account” stays when the draft is stored once more.
    if (isKept && text === kept && status.dataset.state === "done") return true;
    // Screen readers don't read this message aloud, since it comes with every pause.
    status.ariaLive = isKept && text === kept ? "off" : "polite";
    say(status, isKept ? text : texts.notKept, isKept ? "" : "failed");
    return isKept;
  }
  function show(now = draft.now()): void {
    parts.show(now);
    heading.show(now);
  }
  function change(changes: Changes, done?: string): boolean {
    changed += 1;
    const isKept = showStatus(draft.change(changes), done);
    heading.show(draft.now());
    return isKept;
  }
  function keepAll(): boolean {
    const isKept = showStatus(draft.flush());
    heading.show(draft.now());
    return isKept;
  }
  function enter(changes: Changes): void {
    changed += 1;
    draft.note(changes);
    if (changes.has("title")) heading.show(draft.now());
    clearTimeout(pause);
    pause = setTimeout(keepAll, 320);
    if (status.dataset.state === "failed") return;
    status.ariaLive = "off";
    say(status, "Saving draft…");
  }

  function saveCopy(): void {
    const now = draft.now();
    if (!keepAll()) explain("Storage unavailable", texts.noRoom);
    else if (texts.empty && !textOf(now.title).trim() && !textOf(now.description).trim()) explain(...texts.empty);
    else if (!change(new Map()) || !desk.saveCopy()) explain("Storage unavailable", texts.noRoomForCopy);
    else explain(...texts.copied);
  }

  function openDrafts(): void {
    showDrafts(dialog, {
      kind,
      method,
      desk,
      texts: texts.drafts,
      untitled: texts.untitled,
      keepAll,
      noRoom: () => explain("Storage unavailable", texts.noRoom),
      resumed() {
        const news = desk.catchUp();
        heading.showOpened(draft.now());
        show();
        showStatus(true, NEWS[news] || restored);
      },
    });
  }

  partOf(root, "#save-draft").addEventListener("click", saveCopy);
  partOf(root, "#drafts-open").addEventListener("click", openDrafts);
  partOf(root, "#options-open").addEventListener("click", () => header.openOptions(dialog, texts.header));

  function showSignedOut(): void {
    changedAtSignOut = changed;
    status.ariaLive = "polite";
    say(status, "");
    draw(status, signedOutMessage());
  }
  /**
   * Shows a newer version that another device has saved while this page was open, unless the member has changes here.
   */
  function catchUp(): void {
    draft.flush();
    const message = NEWS[desk.catchUp()];
    show();
    if (message) showStatus(true, message);
  }
  window.addEventListener("storage", ({ key }) => {
    if (key === null || key === listKey) catchUp();
    else if (keys.includes(key) || key === OWNER_KEY) show();
  });
  // After a Back, browsers fill the fields with what they held when the page was left.
  window.addEventListener("pageshow", ({ persisted }) => (persisted ? catchUp() : show()));
  // Stores what was typed just before the member leaves.
  window.addEventListener("pagehide", () => void draft.flush());
  document.addEventListener("visibilitychange", () => void draft.flush());
  window.addEventListener("beforeunload", (event) => {
    if (!draft.flush()) event.preventDefault();
  });

  clearOnSignOut(root);
  say(status, NEWS[parts.news] || ready);
  heading.show(draft.now());
  return {
    enter,
    change,
    refresh: () => show(),
    changes: () => changed,
    hasSignInLink: () =>
      changedAtSignOut === changed && storedMemberId() === null && status.querySelector("a") !== null,
    explain,
    say(text, state = "") {
      clearTimeout(pause);
      if (draft.flush()) markFieldsSaved(root);
      status.ariaLive = "polite";
      say(status, "", state);
      draw(status, html`${text}`);
    },
    leaveFor(address, { done, noRoom = texts.noRoom } = {}) {
      if (!keepAll()) return explain("Storage unavailable", noRoom);
      showStatus(true, done);
      openOrReturn(address);
    },
  };
}

const hasText = ({ title, description }: Fields): boolean => Boolean(textOf(title) || textOf(description));
