import { isOwnData } from "../../backend/account-store";
import { storedMemberId } from "../../backend/transport/session-storage";
import { isPictureData, pictureAddress } from "../../kit/address";
import { draw, html } from "../../kit/html";
import type { PageDialog } from "../../kit/page-dialog";
import { partOf } from "../../kit/part-of";
import { type Fields, looseTextOf, textOf } from "../../kit/read";
import { redraw } from "../../kit/redraw";
import type { DraftDesk } from "../drafts/draft-desk";

export interface DraftHeading {
  /** Shows the name and picture of the draft on the page. */
  show(draft: Fields): void;
  /** Does the same for a draft that was opened on this page. The member needs no message about it. */
  showOpened(draft: Fields): void;
}

/**
 * Shows the name and picture of the creation that is being edited. All tabs edit the same current draft. When another
 * tab opens a different one, this page says so before the member writes into the wrong draft.
 */
export function draftHeading(
  root: HTMLElement,
  given: { desk: DraftDesk; dialog: PageDialog; openDrafts(): void; signedOut(): void },
): DraftHeading {
  const { desk, dialog, openDrafts, signedOut } = given;
  const line = partOf(root, "#creator-whose");
  /** A page with a field for the name doesn't repeat it. */
  const isNamed = root.querySelector('[name="title"]') !== null;
  let shown = NO_DRAFT;
  /** The last message, and the draft that was open before it. */
  let announced: { element: HTMLElement; before: Shown } | null = null;

  function show(draft: Fields): void {
    // Another member has signed in in another tab. This page must not show their draft.
    if (storedMemberId() && !isOwnData()) {
      shown = NO_DRAFT;
      if (announced?.element.isConnected) dialog.close();
      return;
    }
    const [before, title] = [shown, titleOf(draft)];
    shown = { id: looseTextOf(draft.id), title, isOfStory: Boolean(draft.story), owner: storedMemberId() ?? "" };
    const isGone = before.id !== "" && before.id !== shown.id && !desk.isSameCreation({ ...before }, { ...shown });
    // A member isn't told about the draft of the member before them.
    if (isGone && before.owner === shown.owner) announce(before);
    else if (isGone && !shown.owner) signedOut();
    else if (announced?.element.isConnected) draw(partOf(announced.element, "[data-open]"), html`${nameOf(shown)}`);
    if (isNamed) return;
    const picture = desk.picture();
    const face = isPictureData(picture) ? picture : pictureAddress(picture);
    line.hidden = !title;
    redraw(line, html`${face && html`<img src="${face}" alt="">`}<bdi>${title}</bdi>`);
  }

  function announce(before: Shown): void {
    if (announced?.element.isConnected && announced.before.id === shown.id) {
      dialog.close();
      return;
    }
    const isAside = desk.savedDrafts().some(({ draft }) => looseTextOf(draft.id) === before.id);
    const place = isAside ? "My Drafts" : before.isOfStory ? "their story" : "My Creations";
    const element = dialog.show(
      "Something else was opened in another tab",
      html`
        <p>
          <bdi data-open>${nameOf(shown)}</bdi> is now open here too, so anything you write on this page is saved to it.
        </p>
        <p><bdi>${before.title || "What was open here"}</bdi> is in ${place}, with everything you wrote.</p>
        <button type="button" class="button quiet" data-drafts>Open My Drafts</button>
      `,
    );
    announced = { element, before };
    partOf(element, "[data-drafts]").addEventListener("click", openDrafts);
  }

  return {
    show,
    showOpened(draft) {
      shown = NO_DRAFT;
      show(draft);
    },
  };
}

interface Shown {
  id: string;
  title: string;
  /** A character of a story that is being played. */
  isOfStory: boolean;
  /** The member's id. Empty once they have signed out, a moment before the device puts the draft away. */
  owner: string;
}

const NO_DRAFT: Shown = { id: "", title: "", isOfStory: false, owner: "" };

/** A new creation has no title yet when it is opened. */
const nameOf = ({ title }: Shown): string => title || "Something new";

const titleOf = ({ title }: Fields): string => textOf(title).trim();
