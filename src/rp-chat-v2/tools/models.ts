/*
 * Gives its place a fixed id, then lets the published UI, if there is one, fill it; update and
 * destroy do nothing.
 */
import { findPublished } from "../../kit/publish";
import type { Tool } from "../app/tool";

export const models: Tool = {
  route: "models",
  title: "Available Models",
  subtitle: "Choose a model for this RP.",
  parent: "group/ai",
  icon: "world_rules",
  screen: {
    module(_app, place) {
      place.id = "founder-model-settings";
      findPublished("RerozoraBetaUI")?.models(place);
      return { update() {}, destroy() {} };
    },
  },
};
