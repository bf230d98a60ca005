import { pageAddress } from "../../kit/address";
import { isRecord, wordOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { CHOOSER_KEY, CHOSEN_CAST_KEY, RP_CAST_KEY } from "../character/after-save";
import type { CharacterId } from "./chosen-cast";

/** The chooser has the first page's file to itself; the site's address alone is no wish to choose anybody. */
export const asksForCast = ({ pathname, search }: Pick<Location, "pathname" | "search">): boolean =>
  !pathname.endsWith("/") || ["creatorReturn", "rpCastReturn"].some((name) => new URLSearchParams(search).has(name));

/** The page of the scenario for which the cast is chosen; null when a new one begins with it. */
export const scenarioAsking = (asked: URLSearchParams): "simple" | "cast" | null => {
  const page = asked.get("creatorReturn");
  return page === "simple" || page === "cast" ? page : null;
};

/** Hands the cast to the story that asked for it, and returns the way there; null when none has. */
export function castForStory(tab: Store, ids: readonly CharacterId[]): string | null {
  const story = readJson(tab, RP_CAST_KEY, (value) => (isRecord(value) ? value : null));
  if (!story || !writeJson(tab, CHOSEN_CAST_KEY, { rpId: story.rpId, ids })) return null;
  return pageAddress("rp-chat-v2/index", { rp: wordOf(story.rpId), savedChat: wordOf(story.chatId) }, "/cast");
}

/** Notes in this tab that its member will be back from creating somebody new. */
export const leaveChooser = (tab: Store): boolean => tab.write(CHOOSER_KEY, location.search);
