/*
 * Publishes the panels' mount functions together with the API class under one name, so that a host
 * can create an API and hand it to the mounts without importing modules.
 */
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
    /**
     * Optional, because nothing is published before `socialMounts` runs.
     */
    RerozoraSocial?: typeof MOUNTS;
  }
}

/** For hosts that show these panels on pages of their own. */
export const socialMounts = (): void => void publish("RerozoraSocial", MOUNTS);
