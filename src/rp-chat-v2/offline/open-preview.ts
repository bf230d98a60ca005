import { pageAddress } from "../../kit/address";
import { draw, html } from "../../kit/html";
import { findPublished } from "../../kit/publish";
import { messageOf } from "../../kit/read";
import { createApp } from "../app/create-app";
import { saveAgain } from "../page/save-again";
import { turnHealth } from "../page/turn-health";
import { TOOLS } from "../tools/all";
import { bufferedStore, storeBelow } from "./buffered-store";
import { MemoryStorage } from "./memory-storage";
import { PreviewModel } from "./preview-model";
import { PREVIEW_STORE } from "./preview-store";
import { seedFromImport } from "./seed-from-import";
import { singleWriterStore } from "./single-writer-store";
import { OFFLINE_SKIN } from "./skin";
import { showOpenInOtherTab } from "./story-open-in-other-tab";
import { offlineTools } from "./tools/all";
import { replaceOldBackground, updateArtworkOnce } from "./update-artwork";

/**
 * The RP chat without a service, for trying it out. No page links to it. It is the same app with another model, other
 * texts and another look, and the tools in `tools/` replace some of the usual ones.
 */
export function offlineChat(): void {
  const root = document.querySelector<HTMLElement>("#app");
  if (!root) return;
  open(root).catch((failure: unknown) => {
    const reason = messageOf(failure, "The preview could not be started.");
    draw(
      root,
      html`<main class="opening-failure">
        <p role="alert">Offline chat could not open: ${reason}</p>
        <a class="button quiet" href="${pageAddress("home")}">Return to Home</a>
      </main>`,
    );
  });
}

async function open(root: HTMLElement): Promise<void> {
  const query = new URLSearchParams(location.search);
  const [rpId, chatId] = [query.get("rp"), query.get("savedChat")];
  const name = [rpId ?? "standalone", chatId ?? "main"].map(encodeURIComponent).join(":");
  const place = `rerozora-chat-preview:${name}:`;
  const device =
    query.get("fixture") === "1"
      ? new MemoryStorage()
      : storeBelow(place, singleWriterStore(place, showOpenInOtherTab));
  // With this store, an imported story opens even if the device has no room for it.
  const store = bufferedStore(device, PREVIEW_STORE);
  seedFromImport(store, rpId, chatId);

  const installation = findPublished("RerozoraInfrastructure");
  const model = new PreviewModel(store, installation && turnHealth(installation));
  model.on(() => replaceOldBackground(model));
  const tools = [...TOOLS, ...offlineTools(model)];
  const app = await createApp(root, { model, tools, skin: OFFLINE_SKIN });
  updateArtworkOnce(app, store, rpId);
  saveAgain(app);
}
