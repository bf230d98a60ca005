import type { SocialViews } from "../hub/view";

/** Messages: conversations, requests, groups. */
export const conversationViews: SocialViews = {};
