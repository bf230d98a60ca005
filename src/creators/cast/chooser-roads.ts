import { STUDIO_KEY } from "../../backend/transport/studio-visit";
import { pageAddress } from "../../kit/address";
import { type Fields, isRecord, wordOf } from "../../kit/read";
import { readJson, type Store, writeJson } from "../../kit/storage";
import { type CharacterId, castCharacter, castNobody } from "./chosen-cast";

/** The chooser's own address parameters, while a member is away to create somebody new. */
const AWAY_KEY = "rerozora-character-picker-return";
/** The story whose cast is being chosen, and afterwards who was chosen for it. */
const STORY_KEY = "rerozora-rp-cast-picker";
const CHOSEN_KEY = "rerozora-rp-cast-result";

/** The chooser has the first page's file to itself; the site's address alone is no wish to choose anybody. */
export const asksForCast = ({ pathname, search }: Pick<Location, "pathname" | "search">): boolean =>
  !pathname.endsWith("/") || ["creatorReturn", "rpCastReturn"].some((name) => new URLSearchParams(search).has(name));

/** Where the scenario that asked for a cast goes on: the creators' page that the address names, or a new one. */
export function scenarioAddress(asked: URLSearchParams, mode: "simple" | "advanced"): string {
  const page = asked.get("creatorReturn");
  const isAsked = page === "simple" || page === "cast";
  return pageAddress(`creators/scenario/${isAsked ? page : mode === "simple" ? "simple" : "identity"}`, {
    castChosen: 1,
  });
}

/** Hands the cast to the story that asked for it, and answers the way there; null when none has. */
export function castForStory(tab: Store, ids: readonly CharacterId[]): string | null {
  const story = storyAsking(tab);
  if (!story || !writeJson(tab, CHOSEN_KEY, { rpId: story.rpId, ids })) return null;
  return pageAddress("rp-chat-v2/index", { rp: wordOf(story.rpId), savedChat: wordOf(story.chatId) }, "/cast");
}

/** Notes in this tab that its member will be back from creating somebody new. */
export const leaveChooser = (tab: Store): boolean => tab.write(AWAY_KEY, location.search);

/**
 * The way back to the chooser for a member who left it to create this character. There they are chosen now. Null for
 * everybody else.
 */
export function backToChooser(device: Store, tab: Store, created: CharacterId): string | null {
  const away = tab.read(AWAY_KEY);
  if (storyAsking(tab) && tab.read(STUDIO_KEY) === null) {
    if (castNobody(device)) castCharacter(device, created, true);
    return pageAddress("index", { rpCastReturn: 1 });
  }
  if (away === null) return null;
  tab.remove(AWAY_KEY);
  castCharacter(device, created, true);
  return pageAddress("index", Object.fromEntries(new URLSearchParams(away)));
}

const storyAsking = (tab: Store): Fields | null =>
  readJson(tab, STORY_KEY, (value) => (isRecord(value) ? value : null));
