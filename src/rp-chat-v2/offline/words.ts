import type { StoryWords } from "../model/types";

/** What an offline chat says of itself. */
export const OFFLINE_WORDS: StoryWords = {
  saved: "Saved locally",
  later: "This browser has no room left. Your story goes on here, but what comes now is lost when you close this page.",
  entrySaved: "Entry saved locally",
  deletionChanges: "This affects only this local preview RP.",
};
