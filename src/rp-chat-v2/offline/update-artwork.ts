import type { Store } from "../../kit/storage";
import type { RpChatApp } from "../app/app-types";

const BANNER_MARK = "approved-banquet-banner-v1";
const BACKGROUND_MARK = "chat-background-restored-v1";

/**
 * Gives the newer banner and background to stories that were begun before these existed. This happens only once, since
 * the member may choose others afterwards.
 */
export function updateArtworkOnce({ model, render }: RpChatApp, store: Store, rpId: string | null): void {
  const { data } = model;
  if (rpId === "home-demo" && store.read(BANNER_MARK) === null) {
    data.sceneTitle = "Royal Banquet – Tensions";
    data.scenario = "The king’s celebration continues, but beneath the polished smiles, old rivalries stir.";
    data.art = "assets/royal-banquet.webp";
    store.write(BANNER_MARK, "1");
  }
  if (store.read(BACKGROUND_MARK) === null) {
    if (data.background === "Off") data.background = "Full";
    store.write(BACKGROUND_MARK, "true");
  }
  model.persist();
  render();
}

/** Replaces the old background drawing with the picture of a hall. */
export function replaceOldBackground({ data }: Pick<RpChatApp["model"], "data">): void {
  if (data.backgroundArt === "assets/glasshouse.svg") data.backgroundArt = "assets/moonlit-hall-background.png";
}
