import { findPublished } from "../../kit/publish";
import { deviceStore } from "../../kit/storage";
import { connectedRpModel } from "../model/connected-model";
import type { RpModelParts } from "../model/types";
import { TOOLS } from "../tools/all";
import type { RpChatApp } from "./app-types";
import { createApp } from "./create-app";
import { showOpeningFailure } from "./opening-failure";

export { preloadModules } from "../hosts/lazy-module";
export { createApp };

/** Opens the RP that the page's address names, from the member's account. */
export function openSavedRp(
  root: HTMLElement,
  { storage = deviceStore, health }: Pick<RpModelParts, "storage" | "health"> = {},
): Promise<RpChatApp> {
  const model = connectedRpModel({
    backend: findPublished("RerozoraBackend"),
    rpId: new URLSearchParams(location.search).get("rp"),
    storage,
    ...(health && { health }),
  });
  return createApp(root, { model, tools: TOOLS });
}

/**
 * Unlike every other file, this one acts when it is loaded: it opens the app in a page that has an element `#app`. A
 * page that starts the app itself prevents that with `data-frontend-test` on its root element.
 */
const place = document.querySelector<HTMLElement>("#app");
if (place && !document.documentElement.hasAttribute("data-frontend-test")) {
  open(place).catch((failure: unknown) => showOpeningFailure(place, failure));
}

async function open(root: HTMLElement): Promise<void> {
  await openSavedRp(root);
}
