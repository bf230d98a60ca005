import { shownTime } from "../../backend/cloud-sync/versions";
import { pageAddress } from "../../kit/address";
import { askFirst } from "../../kit/dialog";
import { html } from "../../kit/html";
import { localTime } from "../../kit/local-time";
import type { PageDialog } from "../../kit/page-dialog";
import { partOf } from "../../kit/part-of";
import { type Fields, textOf } from "../../kit/read";
import type { DraftDesk } from "../drafts/draft-desk";
import { type CreationKind, firstPage, type Method } from "./methods";

export interface DraftListTexts {
  intro?: string;
  none: string;
  about(draft: Fields, date: string): string;
  /** The question before a draft is deleted. Without it, drafts can't be deleted on that page. */
  discard?: string;
}

interface DraftListOptions {
  kind: CreationKind;
  method: Method;
  desk: DraftDesk;
  texts: DraftListTexts;
  untitled: string;
  /** Stores all that is written on the page. Another draft may only take its place if that succeeds. */
  keepAll(): boolean;
  noRoom(): void;
  /** Called after another draft was opened. */
  resumed(): void;
}

/** Lists the saved drafts, to resume or delete one, with a way to start something new. */
export function showDrafts(dialog: PageDialog, list: DraftListOptions): void {
  const { kind, method, desk, untitled, keepAll, noRoom, resumed } = list;
  const { intro, none, about, discard = "" } = list.texts;
  const drafts = desk.savedDrafts();
  const titleOf = (draft?: Fields) => textOf(draft?.title).trim() || untitled;
  const rows = drafts.map(({ draft }) => {
    // The time of day tells two versions of the same draft apart.
    const date = localTime(shownTime(draft)) || new Date().toLocaleDateString();
    const title = titleOf(draft);
    return html`<li>
      <span><strong>${title}</strong><small>${about(draft, date)}</small></span>
      <button type="button" class="button quiet" data-resume>Resume</button>
      ${
        discard &&
        html`<button type="button" class="icon-button creator-discard" data-discard aria-label="Delete ${title}"
          title="Delete">×</button>`
      }
    </li>`;
  });
  const element = dialog.show(
    "My Drafts",
    html`
      ${intro && html`<p>${intro}</p>`}
      ${rows.length ? html`<ul class="creator-drafts">${rows}</ul>` : html`<p>${none}</p>`}
      <button type="button" class="button quiet" data-anew>New ${kind}</button>
    `,
  );
  partOf(element, "[data-anew]").addEventListener("click", () => {
    if (keepAll() && desk.open(null)) location.assign(pageAddress(firstPage(kind, method)));
    else noRoom();
  });
  const drawn = element.querySelectorAll(".creator-drafts li");
  for (const [at, { draft }] of drafts.entries()) {
    drawn[at]?.querySelector("[data-resume]")?.addEventListener("click", () => {
      if (!keepAll() || !desk.open(draft)) return noRoom();
      dialog.close();
      resumed();
    });
    drawn[at]?.querySelector("[data-discard]")?.addEventListener("click", async () => {
      const sure = await askFirst({ title: discard, text: titleOf(draft), confirm: "Delete", danger: true });
      if (sure) desk.deleteDraft(draft.id);
      showDrafts(dialog, list);
    });
  }
}
