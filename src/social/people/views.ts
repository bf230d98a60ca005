import type { SocialViews } from "../hub/view";

/** Feed, discover and alerts: what members publish, who they are, and who may see what. */
export const peopleViews: SocialViews = {};
