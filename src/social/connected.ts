/*
 * Creates the two social APIs on one client and hands them out together, wrapped for health
 * reports where a monitor is published. The table of watched calls decides which methods are
 * reported, and under which feature and operation.
 */
import { findPublished } from "../kit/publish";
import { RerozoraMessagingApi } from "./transport/messaging-api";
import { RerozoraSocialApi, type Variant } from "./transport/social-api";

/** The social service, as the signed-in member uses it. */
export interface SocialApis {
  social: RerozoraSocialApi;
  messaging: RerozoraMessagingApi;
}

/**
 * `me()` has to succeed before the messaging API is created, so a client without a usable member
 * rejects here. This first call goes to the unwrapped API and isn't passed through the monitor's
 * wrapper.
 */
export async function connect(client: unknown, variant: Variant): Promise<SocialApis> {
  const social = new RerozoraSocialApi(client, { variant });
  await social.me();
  const messaging = new RerozoraMessagingApi(client);
  return { social: withHealthReports(social, "social"), messaging: withHealthReports(messaging, "messaging") };
}

/** The calls that the health monitor follows, by feature and operation. */
const WATCHED = {
  social: {
    load: [
      "me",
      "publicContent",
      "profiles",
      "lookupHandle",
      "comments",
      "likes",
      "followState",
      "activity",
      "followingActivity",
      "mentionsInbox",
      "homeAnnouncements",
    ],
    manage: [
      "addComment",
      "deleteComment",
      "setLike",
      "setFollow",
      "blockUser",
      "markMentionRead",
      "dismissAnnouncement",
    ],
  },
  messaging: {
    load: ["me", "profiles", "lookupHandle", "searchProfiles", "inbox", "messages", "thread", "members"],
    send: [
      "send",
      "createDirect",
      "createGroup",
      "accept",
      "decline",
      "markRead",
      "deleteMessage",
      "block",
      "reportThread",
    ],
  },
} as const;

function withHealthReports<Api extends object>(api: Api, feature: keyof typeof WATCHED): Api {
  const health = findPublished("RerozoraInfrastructure")?.health;
  if (!health) return api;
  // Turns the table into one entry per method: `addComment` gets feature "social", operation
  // "manage" and `mutation: true`, while `likes` gets operation "load" and no `mutation`. The
  // names are plain strings to the compiler, so a renamed API method must be renamed in the table
  // by hand.
  const methods = Object.entries(WATCHED[feature]).flatMap(([operation, names]) =>
    names.map((name: string) => [name, { feature, operation, ...(operation !== "load" && { mutation: true }) }]),
  );
  return health.wrapApi(api, Object.fromEntries(methods));
}
