import { partner, publish } from "../kit/publish";
import { type Fields, recordOf, textOf } from "../kit/read";
import { createLiveAdapter } from "./live-adapter";
import type {} from "./safety";
import { RerozoraMessagingApi } from "./transport/messaging-api";
import { RerozoraSocialApi } from "./transport/social-api";

/** The only way to connect the social layer. A host calls it once a member is signed in. */
export interface SocialHost {
  configure(connection: SocialConnection): Promise<true>;
  disconnect(): void;
  refresh(): void;
}

export interface SocialConnection {
  client: unknown;
  environment: string;
  /** That the server keeps what the shop's rules forbid from those who installed the app there. */
  serverPoliciesVerified?: boolean;
}

declare global {
  interface Window {
    RerozoraSocialHost?: SocialHost;
  }
}

/** What of the two transports is watched: whether each still does its work. */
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

function watched<Api extends object>(api: Api, feature: keyof typeof WATCHED): Api {
  const health = partner("RerozoraInfrastructure")?.health;
  if (!health) return api;
  const methods = Object.entries(WATCHED[feature]).flatMap(([operation, names]) =>
    names.map((name: string) => [name, { feature, operation, ...(operation !== "load" && { mutation: true }) }]),
  );
  return health.wrapApi(api, Object.fromEntries(methods));
}

/**
 * A host is for development and staging. Which service is the one in use is a setting of the installation; without it,
 * no client can be told from that one, and none is taken.
 */
function isOutsideProduction(client: unknown): boolean {
  const reference = textOf(window.RerozoraFrontendConfig?.productionReference);
  const { supabaseUrl, url } = recordOf(client) as Fields;
  const address = textOf(supabaseUrl) || textOf(url);
  return reference !== "" && address !== "" && !address.includes(reference);
}

export interface Connected {
  social: RerozoraSocialApi;
  messaging: RerozoraMessagingApi;
}

/** `render` shows the page anew for whoever is connected now, or for nobody. */
export function createSocialHost(render: (connected: Connected | null) => void): SocialHost {
  let connected: Connected | null = null;
  /** What has been asked for since makes an earlier answer worthless. */
  let asked = 0;

  return {
    async configure({ client, environment, serverPoliciesVerified = false }) {
      asked += 1;
      const own = asked;
      if (environment !== "development" && environment !== "staging") {
        throw new Error("Use a development or staging connection for this preview.");
      }
      if (typeof recordOf(recordOf(client).auth).getUser !== "function" || !isOutsideProduction(client)) {
        throw new Error("A non-production authenticated client is required.");
      }
      const variant = window.RerozoraFrontendConfig?.distribution === "play" ? "play" : "direct";
      if (variant === "play" && serverPoliciesVerified !== true) {
        throw new Error("Play requires verified server-side content restrictions.");
      }
      const social = new RerozoraSocialApi(client, { variant });
      await social.me();
      const messaging = new RerozoraMessagingApi(client);
      if (own !== asked) return true;
      connected = { social: watched(social, "social"), messaging: watched(messaging, "messaging") };
      if (!partner("RerozoraSocialPreview")?.active()) {
        partner("RerozoraSocialData")?.use(createLiveAdapter(connected));
      }
      render(connected);
      return true;
    },
    disconnect() {
      asked += 1;
      connected = null;
      const data = partner("RerozoraSocialData");
      if (data?.mode() === "live") data.use(null);
      render(null);
    },
    refresh: () => render(connected),
  };
}

export const publishSocialHost = (render: (connected: Connected | null) => void): void => {
  publish("RerozoraSocialHost", createSocialHost(render));
  render(null);
};
