import { findPublished, publish } from "../kit/publish";
import { type Fields, recordOf, textOf } from "../kit/read";
import type { SocialApis } from "./connected";
import type {} from "./data";
import type {} from "./safety";

/** The only way to connect the social layer. A host calls it once a member is signed in. */
export interface SocialHost {
  configure(connection: SocialConnection): Promise<true>;
  disconnect(): void;
  refresh(): void;
}

export interface SocialConnection {
  client: unknown;
  environment: string;
  /** Whether the server withholds what the app store forbids from members who installed the app there. */
  serverPoliciesVerified?: boolean;
}

declare global {
  interface Window {
    RerozoraSocialHost?: SocialHost;
  }
}

/**
 * Hosts may only connect to development and staging. The setting `productionReference` identifies the production
 * service. Without it no client can be told apart from production, so every client is refused.
 */
function isOutsideProduction(client: unknown): boolean {
  const reference = textOf(window.RerozoraFrontendConfig?.productionReference);
  const { supabaseUrl, url } = recordOf(client) as Fields;
  const address = textOf(supabaseUrl) || textOf(url);
  return reference !== "" && address !== "" && !address.includes(reference);
}

/** `render` draws the page for the connected member, or for nobody. */
function createSocialHost(render: (connected: SocialApis | null) => void): SocialHost {
  let connected: SocialApis | null = null;
  /** Counts the calls, so that a connection is dropped if another call came while it was being made. */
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
      const backend = findPublished("RerozoraBackend");
      // The backend loads the part with its realtime channels only on demand.
      if (client === backend?.sb) await backend?.live().catch(() => {});
      // Loaded on demand, since most installations have no host.
      const { connect } = await import("./connected");
      const made = await connect(client, variant);
      if (own !== asked) return true;
      connected = made;
      const data = findPublished("RerozoraSocialData");
      if (!findPublished("RerozoraSocialPreview")?.active()) data?.use(data.createLiveAdapter(made));
      render(connected);
      return true;
    },
    disconnect() {
      asked += 1;
      connected = null;
      const data = findPublished("RerozoraSocialData");
      if (data?.mode() === "live") data.use(null);
      render(null);
    },
    refresh: () => render(connected),
  };
}

export const publishSocialHost = (render: (connected: SocialApis | null) => void): void => {
  publish("RerozoraSocialHost", createSocialHost(render));
  render(null);
};
