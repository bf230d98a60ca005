/*
 * Draws a heading and lets `activityList` fill the space below with activity from the creators the
 * member follows.
 */
import { draw, html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import type { SocialView } from "../hub/view";
import { activityList } from "./activity";

export const feed: SocialView = async (place) => {
  draw(place, html`<h2>From creators you follow</h2><div data-news></div>`);
  await activityList(partOf(place, "[data-news]"), { scope: "following" });
  return undefined;
};
