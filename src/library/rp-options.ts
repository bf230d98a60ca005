import type { Backend } from "../backend/client";
import { icon } from "../chrome/icons/registry";
import { pageAddress } from "../kit/address";
import { whileBusy } from "../kit/busy";
import { html } from "../kit/html";
import { findPublished } from "../kit/publish";
import { reasonOf } from "../kit/reason";
import { say } from "../kit/status";
import { archiveRp, type SavedRp } from "../service/stories";
import { actionButton } from "../start-story/action-button";
import { openStoryDialog } from "../start-story/story-dialog";
import type {} from "../texting/gate";

export interface RpOptions {
  backend: Backend;
  rp: SavedRp;
  /** The page's status line. It still shows the reason for a failure when the dialog has been closed. */
  status: HTMLElement | null;
  archived(isArchived: boolean): void;
}

/** Opens a dialog in which the member can archive a story or restore it. Nothing here deletes a story. */
export function openRpOptions({ backend, rp, status, archived }: RpOptions): void {
  const dialog = openStoryDialog(
    "Story options",
    html`
      <p class="rp-options-title">${rp.title}</p>
      ${actionButton(
        rp.archived ? "Restore RP" : "Archive RP",
        icon(rp.archived ? "my_submissions" : "imported_rp_history"),
        { "data-archive": true },
      )}
      ${mayText() && html`<button type="button" class="story-icon-action" data-text>Import to Texting RP</button>`}
      <p class="status-line" data-reason></p>
    `,
    "rp-options",
  );
  const button = dialog.element.querySelector<HTMLButtonElement>("[data-archive]");
  button?.addEventListener("click", async () => {
    const failed = (failure: unknown) => {
      const reason = reasonOf(failure, "The story could not be changed. Try again.");
      say(status, reason);
      return reason;
    };
    const { done } = await whileBusy(
      { controls: [button], status: dialog.element.querySelector<HTMLElement>("[data-reason]"), failed },
      () => archiveRp(backend, rp.id, !rp.archived),
    );
    if (!done) return;
    dialog.close();
    archived(!rp.archived);
  });
  dialog.element.querySelector("[data-text]")?.addEventListener("click", () => {
    location.assign(pageAddress("texting/index", {}, `/import?rp=${encodeURIComponent(rp.id)}`));
  });
}

/** Only founders can import a story into texting. Not every page has the component that knows this. */
const mayText = (): boolean => findPublished("RerozoraTextingGate")?.granted() === true;
