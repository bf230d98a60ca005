import { partner, publish } from "../kit/publish";
import { type Fields, recordOf, textOf } from "../kit/read";
import type { Connected } from "./connected";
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
  /** That the server keeps what the shop's rules forbid from those who installed the app there. */
  serverPoliciesVerified?: boolean;
}

declare global {
  interface Window {
    RerozoraSocialHost?: SocialHost;
  }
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

/** `render` shows the page anew for whoever is connected now, or for nobody. */
function createSocialHost(render: (connected: Connected | null) => void): SocialHost {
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
      const backend = partner("RerozoraBackend");
      // Its channels come late.
      if (client === backend?.sb) await backend?.live().catch(() => {});
      // Most installations have no host, and their pages needn't carry what only a connected one needs.
      const { connect } = await import("./connected");
      const made = await connect(client, variant);
      if (own !== asked) return true;
      connected = made;
      const data = partner("RerozoraSocialData");
      if (!partner("RerozoraSocialPreview")?.active()) data?.use(data.createLiveAdapter(made));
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
