import { partner } from "../../kit/publish";
import type { RpChatApp } from "../app/app-types";

type SetUp = (app: RpChatApp) => void;

declare global {
  interface Window {
    setupRerozoraRPPhone?: SetUp;
    setupSceneTools?: SetUp;
    setupPlayingAs?: SetUp;
    setupDateTimeline?: SetUp;
    setupTimelineEvents?: SetUp;
    setupRpResearch?: SetUp;
    setupRpCommands?: SetUp;
    setupControlCentre?: SetUp;
    setupStorySceneGroup?: SetUp;
    setupCharactersGroup?: SetUp;
    setupRpReferenceScreens?: SetUp;
  }
}

/**
 * What dresses the app's screens, in this order: each finds what the ones before it have made of a redraw. Each is
 * published by a component of the page, and left out where that isn't there.
 */
const ADD_ONS = [
  "setupRerozoraRPPhone",
  "setupSceneTools",
  "setupPlayingAs",
  "setupDateTimeline",
  "setupTimelineEvents",
  "setupRpResearch",
  "setupRpCommands",
  "setupControlCentre",
  "setupStorySceneGroup",
  "setupCharactersGroup",
  "setupRpReferenceScreens",
] as const;

export function setUpAddOns(app: RpChatApp): void {
  for (const name of ADD_ONS) partner(name)?.(app);
}
