import type { SocialViews } from "../hub/view";
import { groupInfo } from "./group-info";
import { groupNew } from "./group-new";
import { inbox } from "./inbox";
import { newMessage } from "./new-message";
import { requests } from "./requests";
import { thread } from "./thread/thread";

/** Messages: conversations, requests, groups. */
export const conversationViews: SocialViews = {
  messages: inbox,
  requests,
  "new-message": newMessage,
  "group-new": groupNew,
  thread,
  "group-info": groupInfo,
};
