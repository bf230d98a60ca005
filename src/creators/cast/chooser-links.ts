import { pageAddress } from "../../kit/address";
import { isRecord, looseTextOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { CHOOSER_KEY, CHOSEN_CAST_KEY, RP_CAST_KEY } from "../character/chooser-return";
import type { CharacterId } from "./chosen-cast";

/** The chooser is the page `index.html`. The site's address (`/`) only leads to it when a cast was asked for. */
export const asksForCast = ({ pathname, search }: Pick<Location, "pathname" | "search">): boolean =>
  !pathname.endsWith("/") || ["creatorReturn", "rpCastReturn"].some((name) => new URLSearchParams(search).has(name));

/** The page of the scenario creator that asked for a cast. Null when the cast is for a new scenario. */
export const askingPage = (asked: URLSearchParams): "simple" | "cast" | null => {
  const page = asked.get("creatorReturn");
  return page === "simple" || page === "cast" ? page : null;
};

/** Hands the cast to the story that asked for it and returns that story's address. Null when no story has asked. */
export function giveCastToStory(tab: Store, ids: readonly CharacterId[]): string | null {
  const story = readJson(tab, RP_CAST_KEY, (value) => (isRecord(value) ? value : null));
  if (!story || !writeJson(tab, CHOSEN_CAST_KEY, { rpId: story.rpId, ids })) return null;
  return pageAddress(
    "rp-chat-v2/index",
    { rp: looseTextOf(story.rpId), savedChat: looseTextOf(story.chatId) },
    "/cast",
  );
}

/** Notes in this tab that the member returns to the chooser after creating a character. */
export const noteReturnToChooser = (tab: Store): boolean => tab.write(CHOOSER_KEY, location.search);
