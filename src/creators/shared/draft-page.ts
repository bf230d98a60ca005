import { openOrReturn } from "../../chrome/back/history-trail";
import { nothingUnsaved } from "../../infrastructure/typed-work";
import { askFirst } from "../../kit/dialog";
import { draw, html, type Markup } from "../../kit/html";
import { pageDialog } from "../../kit/page-dialog";
import { partOf } from "../../kit/part-of";
import { type Fields, textOf } from "../../kit/read";
import { type StatusState, say } from "../../kit/status";
import type { Changes } from "./changes";
import { decorativeHeader, type HeaderWords } from "./decorative-header";
import type { DraftDesk } from "./draft-desk";
import type { KeptDraft } from "./kept-draft";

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
  drafts: {
    intro?: string;
    none: string;
    about(draft: Fields, date: string): string;
    /** Asked before a draft is thrown away. Pages that say nothing here keep them all. */
    discard?: string;
  };
  header: HeaderWords;
  /** In the status line. */
  says?: { kept: string; restored: string; ready: string };
}

export interface DraftPageParts {
  draft: KeptDraft<Fields>;
  desk: DraftDesk;
  /** Under which the device has the draft. Another tab may write there. */
  keys: readonly string[];
  headerKey: string;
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
  /** Leaves for another page once the device has everything, and else says why not. */
  leaveFor(address: string, words?: { done?: string; noRoom?: string }): void;
  explain(title: string, ...texts: readonly string[]): void;
  /** In the status line. */
  say(text: string | Markup, state?: StatusState): void;
}

/** The part of a creator page that is the same everywhere: its draft, the copies of it, and what the page says of them. */
export function draftPage(root: HTMLElement, parts: DraftPageParts): DraftPage {
  const { draft, desk, keys, words, show } = parts;
  const status = partOf(root, "#draft-status-text");
  const dialog = pageDialog();
  const header = decorativeHeader(parts.headerKey);
  const explain = (title: string, ...texts: readonly string[]) =>
    void dialog.show(title, html`${texts.map((text) => html`<p>${text}</p>`)}`);
  const { kept, restored, ready } = words.says ?? saysOf(draft.now());
  let changed = 0;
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
  function change(changes: Changes, done?: string): boolean {
    changed += 1;
    return tell(draft.change(changes), done);
  }
  const keepAll = (): boolean => tell(draft.settle());
  function enter(changes: Changes): void {
    changed += 1;
    draft.note(changes);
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
    const drafts = desk.aside();
    const { intro, none, about, discard = "" } = words.drafts;
    const rows = drafts.map(({ draft: each }) => {
      const date = new Date(textOf(each.updated) || Date.now()).toLocaleDateString();
      const title = textOf(each.title).trim() || words.untitled;
      return html`<li><span><strong>${title}</strong><small>${about(each, date)}</small></span>
        <button type="button" class="button quiet" data-resume>Resume</button>
        ${discard && html`<button type="button" class="creator-discard" data-discard aria-label="Delete ${title}" title="Delete">×</button>`}</li>`;
    });
    const element = dialog.show(
      "My Drafts",
      html`${intro && html`<p>${intro}</p>`}${rows.length ? html`<ul class="creator-drafts">${rows}</ul>` : html`<p>${none}</p>`}`,
    );
    for (const [at, button] of element.querySelectorAll("[data-resume]").entries()) {
      button.addEventListener("click", () => {
        const chosen = drafts[at];
        if (!chosen || !keepAll() || !desk.open(chosen.draft, chosen.picture))
          return explain("Storage unavailable", words.noRoom);
        dialog.close();
        show(draft.now());
        tell(true, restored);
      });
    }
    for (const [at, button] of element.querySelectorAll("[data-discard]").entries()) {
      button.addEventListener("click", async () => {
        const text = textOf(drafts[at]?.draft.title).trim() || words.untitled;
        if (await askFirst({ title: discard, text, confirm: "Delete", danger: true })) desk.drop(drafts[at]?.draft.id);
        openDrafts();
      });
    }
  }

  partOf(root, "#save-draft").addEventListener("click", saveCopy);
  partOf(root, "#drafts-open").addEventListener("click", openDrafts);
  partOf(root, "#options-open").addEventListener("click", () => header.openOptions(dialog, words.header));

  const showLatest = () => show(draft.now());
  window.addEventListener("storage", ({ key }) => {
    if (key === null || keys.includes(key)) showLatest();
  });
  // Browsers put into the fields of a page that they bring back what stood there when it was left.
  window.addEventListener("pageshow", showLatest);
  // Whoever leaves in the middle of a word takes it along.
  window.addEventListener("pagehide", () => void draft.settle());
  document.addEventListener("visibilitychange", () => void draft.settle());
  window.addEventListener("beforeunload", (event) => {
    if (!draft.settle()) event.preventDefault();
  });

  say(status, ready);
  return {
    enter,
    change,
    changes: () => changed,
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

const RESTORED = "Draft restored · Private draft";

const saysOf = ({ title, description }: Fields) => ({
  kept: "Draft saved · Private draft",
  restored: RESTORED,
  ready: textOf(title) || textOf(description) ? RESTORED : "Private draft · Ready",
});
