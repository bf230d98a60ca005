/*
 * Fills the `#imported-story` element with one story from this device, chosen by the `id` in the
 * address, and does nothing on a page without that element. The title comes from the device's list
 * of stories and the messages from the mounted history module. How the list was last viewed is
 * read from the browser history and stored there again.
 */
import { isolateBidi } from "../../kit/bidi";
import "../../library/library-page.css";
import "./imported-story.css";
import { reloadAfterSignOut } from "../../device/device-changes";
import { pageAddress } from "../../kit/address";
import { draw, html } from "../../kit/html";
import { readFromHistory, storeInHistory } from "../../kit/kept-view";
import { partOf } from "../../kit/part-of";
import { recordOf } from "../../kit/read";
import { localRps } from "../../library/device-rps/device-rps";
import { importedHistory } from "../model/imported-chats";
import { importedHistoryModule, mountImportedRpHistory } from "../modules/imported-history/imported-history";

const LIST = "rerozoraImportedStory";

/** Shows an imported story, which has no chat: page by page, with a search and a filter by speaker. */
export function importedStory(): void {
  const place = document.getElementById("imported-story");
  if (!place) return;
  reloadAfterSignOut();
  importedHistoryModule();
  const id = new URLSearchParams(location.search).get("id") ?? "";
  const title = localRps().find((rp) => rp.id === id)?.title ?? "";
  // An id that isn't in the device's list gives an empty title, and the page then keeps the
  // headings it came with.
  if (title) {
    document.title = `${isolateBidi(title)} · ZeduzuruRizi`;
    partOf(document, "#story-title").textContent = title;
  }
  const module = mountImportedRpHistory(place, {
    ...importedHistory({ id, title }),
    tab: "messages",
    list: {
      read: () => recordOf(readFromHistory(LIST)),
      keep: (view) => storeInHistory(LIST, view),
    },
  });
  // This can only be asked after mounting, since the module itself tells whether it has something
  // to show.
  if (module.isVisible) return;
  draw(
    place,
    html`<div class="empty-state"><p>This story has no messages on this device.</p>
      <a class="button quiet" href="${pageAddress("rps")}">My RPs</a></div>`,
  );
}
