import type { SocialViews } from "../hub/view";
import { blocked } from "./blocked";
import { creation } from "./creation";
import { discover } from "./discover";
import { editProfile } from "./edit-profile";
import { feed } from "./feed";
import { followList } from "./follow-lists";
import { followRequests } from "./follow-requests";
import { notificationPreferences } from "./notification-preferences";
import { notifications } from "./notifications";
import { privacy } from "./privacy";
import { profile } from "./profile";

/** Feed, discover and alerts: what members publish, who they are, and who may see what. */
export const peopleViews: SocialViews = {
  feed,
  creation,
  discover,
  profile,
  "edit-profile": editProfile,
  followers: followList("followers"),
  following: followList("following"),
  privacy,
  "follow-requests": followRequests,
  blocked,
  notifications,
  "notification-prefs": notificationPreferences,
};
