import { appRoot, pageAddress } from "../kit/address";
import { type Fields, recordOf, textOf } from "../kit/read";
import { settings } from "./settings";

/**
 * The installation's configuration. A host (the Android app, a website build) may set `window.RerozoraFrontendConfig`
 * before the page's components run. Each key that it sets replaces the whole default value of that key.
 */
export interface FrontendConfig extends Fields {
  distribution: "direct" | "play";
  logoVariants: { direct?: string; play?: string };
  legal: Record<string, string>;
  buildInfo: { version?: string; build?: string; distribution?: string } | null;
  officialUrl: string | null;
  social: { discord?: string | null; tiktok?: string | null; x?: string | null };
  share: { profileLinkBase?: string | null; playStoreUrl?: string | null };
  legalRegistry: unknown;
  /** Part of the production service's address. The social layer's host must not connect to that service. */
  productionReference?: string;
  /** True if a host page connects the social layer. Pages then wait a few seconds for that. */
  socialHost?: boolean;
}

declare global {
  interface Window {
    RerozoraFrontendConfig?: FrontendConfig;
  }
}

const LEGAL_PAGES = {
  "Terms of Service": "terms",
  "Privacy Policy": "privacy",
  "Acceptable Use Policy": "aup",
  Safety: "safety",
  "Direct distribution terms": "direct-terms",
  "Play distribution terms": "play-terms",
  Refunds: "refunds",
};

function defaults(): FrontendConfig {
  return {
    distribution: settings.distribution,
    logoVariants: {
      direct: "assets/rerozora-logo-gateway.png",
      play: "assets/rerozora-logo-teal-supplied.png",
    },
    legal: Object.fromEntries(
      Object.entries(LEGAL_PAGES).map(([title, doc]) => [title, pageAddress("legal", { doc })]),
    ),
    buildInfo: null,
    officialUrl: null,
    social: { discord: null, tiktok: null, x: null },
    share: { profileLinkBase: null, playStoreUrl: settings.storeListing || null },
    legalRegistry: null,
  };
}

export function frontendConfig(): void {
  window.RerozoraFrontendConfig = { ...defaults(), ...recordOf(window.RerozoraFrontendConfig) };
}

/** The current configuration, even on a page that doesn't run `frontendConfig`. */
export const installation = (): FrontendConfig => window.RerozoraFrontendConfig ?? defaults();

/** The logo of the installed distribution, as a path from the app's root folder. */
function logoPath({ distribution, logoVariants } = installation()): string {
  const { [distribution]: own, direct } = recordOf(logoVariants);
  return textOf(own) || textOf(direct) || "assets/rerozora-logo-gateway.png";
}

/** The service's own logos also exist as SVG files, at a tenth of the size. */
export const logoAddress = (): string =>
  new URL(logoPath().replace(/(\/rerozora-logo-(?:gateway|teal-supplied))\.png$/, "$1.svg"), appRoot()).href;
