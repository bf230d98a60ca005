import { pageAddress } from "../../kit/address";
import { draw, html } from "../../kit/html";
import { partner } from "../../kit/publish";
import { messageOf } from "../../kit/read";
import { createApp } from "../app/create-app";
import { saveAgain } from "../page/save-again";
import { watchedTurns } from "../page/watched-turns";
import { TOOLS } from "../tools/all";
import { OFFLINE_FACE } from "./face";
import { seedFromImport } from "./imported-story";
import { MemoryStorage } from "./memory-storage";
import { adjustOnce, hangBackground } from "./once";
import { openElsewhere } from "./open-elsewhere";
import { ownStore } from "./own-store";
import { patientStore, storeBelow } from "./patient-store";
import { PreviewModel } from "./preview-model";
import { PREVIEW_STORE } from "./preview-store";
import { offlineTools } from "./tools/all";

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
  const device = query.get("fixture") === "1" ? new MemoryStorage() : storeBelow(place, ownStore(place, openElsewhere));
  // With this store, an imported story opens even if the device has no room for it.
  const store = patientStore(device, PREVIEW_STORE);
  seedFromImport(store, rpId, chatId);

  const installation = partner("RerozoraInfrastructure");
  const model = new PreviewModel(store, installation && watchedTurns(installation));
  model.on(() => hangBackground(model));
  const tools = [...TOOLS, ...offlineTools(model)];
  const app = await createApp(root, { model, tools, face: OFFLINE_FACE });
  adjustOnce(app, store, rpId);
  saveAgain(app);
}
