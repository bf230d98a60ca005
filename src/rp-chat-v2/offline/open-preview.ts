import { accountData, accountStore } from "../../backend/account-store";
import { keyboardRoom } from "../../conversation/keyboard-room";
import { pageAddress } from "../../kit/address";
import { draw, html } from "../../kit/html";
import { partner } from "../../kit/publish";
import { messageOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { createApp } from "../app/create-app";
import { HOSTED } from "../hosts/all";
import { saveAgain } from "../page/save-again";
import { watchedTurns } from "../page/watched-turns";
import { STORYTELLER } from "../storyteller/all";
import { TOOLS } from "../tools/all";
import { OFFLINE_FACE } from "./face";
import { seedFromImport } from "./imported-story";
import { MemoryStorage } from "./memory-storage";
import { adjustOnce } from "./once";
import { storeBelow } from "./patient-store";
import { PreviewModel } from "./preview-model";
import { offlineTools } from "./tools/all";

/** The RP chat without a service, for trying it out. */
export function offlineChat(): void {
  const root = document.querySelector<HTMLElement>("#app");
  if (!root) return;
  keyboardRoom();
  open(root).catch((failure: unknown) => {
    const reason = messageOf(failure, "It could not be started.");
    draw(
      root,
      html`<main class="opening-failure"><p role="alert">Offline chat could not open: ${reason}</p><a class="button quiet" href="${pageAddress("home")}">Return to Home</a></main>`,
    );
  });
}

async function open(root: HTMLElement): Promise<void> {
  const query = new URLSearchParams(location.search);
  const [rpId, chatId] = [query.get("rp"), query.get("savedChat")];
  const name = [rpId ?? "standalone", chatId ?? "main"].map(encodeURIComponent).join(":");
  const store =
    query.get("fixture") === "1" ? new MemoryStorage() : storeBelow(`rerozora-chat-preview:${name}:`, own());
  seedFromImport(store, rpId, chatId);

  const installation = partner("RerozoraInfrastructure");
  const model = new PreviewModel(store, installation && watchedTurns(installation));
  const tools = [...TOOLS, ...HOSTED, ...STORYTELLER, ...offlineTools(model)];
  const app = await createApp(root, { model, tools, face: OFFLINE_FACE });
  adjustOnce(app, store, rpId);
  saveAgain(app);
}

/**
 * The device's store, for as long as it holds the data of who opened the page: an imported conversation is theirs alone.
 * For anybody else the page starts anew.
 */
function own(): Store {
  const owner = accountData.owner();
  const isOwn = () => accountData.owner() === owner;
  window.addEventListener("storage", () => {
    if (!isOwn()) location.reload();
  });
  return {
    keys: () => (isOwn() ? accountStore.keys() : []),
    read: (key) => (isOwn() ? accountStore.read(key) : null),
    write: (key, text) => !isOwn() || accountStore.write(key, text),
    remove: (key) => !isOwn() || accountStore.remove(key),
  };
}
