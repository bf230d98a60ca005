import { publish } from "../../kit/publish";
import { RerozoraSocialApi } from "../transport/social-api";
import { mountProfileActivity } from "./activity";
import { mountHomeAnnouncement } from "./announcement";
import { mountContentSocial } from "./content";
import { mountFollowProfile } from "./follow";
import { mountMentionNotifications } from "./mentions";

const MOUNTS = {
  RerozoraSocialApi,
  mountContentSocial,
  mountFollowProfile,
  mountProfileActivity,
  mountMentionNotifications,
  mountHomeAnnouncement,
};

declare global {
  interface Window {
    RerozoraSocial?: typeof MOUNTS;
  }
}

/** For the site’s host, which may show these panels in places of its own. */
export const socialMounts = (): void => void publish("RerozoraSocial", MOUNTS);
