import { isPictureData, pictureAddress } from "../../kit/address";
import { draw, html } from "../../kit/html";
import type { PageDialog } from "../../kit/page-dialog";
import { partOf } from "../../kit/part-of";
import { type Fields, textOf, wordOf } from "../../kit/read";
import type { DraftDesk } from "./draft-desk";

export interface WhoseSheet {
  /** Names whoever the page shows. */
  show(draft: Fields): void;
  /** Another one was opened here, and their name needs no further word. */
  expect(draft: Fields): void;
}

/**
 * Every page of a creation says whose it is, with name and face. All tabs share one desk: when another has been put there
 * elsewhere, the page says so before a word lands in the wrong one.
 */
export function whoseSheet(
  root: HTMLElement,
  { desk, dialog, openDrafts }: { desk: DraftDesk; dialog: PageDialog; openDrafts(): void },
): WhoseSheet {
  const line = partOf(root, "#creator-whose");
  let shown: Fields = {};

  function show(draft: Fields): void {
    const [before, now] = [wordOf(shown.id), wordOf(draft.id)];
    if (before && now && before !== now) tell(shown, draft);
    shown = { id: draft.id, title: draft.title };
    const title = titleOf(draft);
    const picture = desk.picture();
    const face = isPictureData(picture) ? picture : pictureAddress(picture);
    line.hidden = !title;
    draw(line, html`${face && html`<img src="${face}" alt="">`}<bdi>${title}</bdi>`);
  }

  function tell(before: Fields, now: Fields): void {
    const waits = desk.aside().some(({ draft }) => draft.id === before.id) ? "My Drafts" : "My Creations";
    const element = dialog.show(
      "Another tab has opened something else",
      html`<p><bdi>${titleOf(now) || "Something new"}</bdi> is open now, here too. Whatever you write on this page goes there.</p>
        <p><bdi>${titleOf(before) || "What was open here"}</bdi> waits in ${waits}, with all its words.</p>
        <button type="button" class="button quiet" data-drafts>Open My Drafts</button>`,
    );
    partOf(element, "[data-drafts]").addEventListener("click", openDrafts);
  }

  return {
    show,
    expect(draft) {
      shown = {};
      show(draft);
    },
  };
}

const titleOf = ({ title }: Fields): string => textOf(title).trim();
