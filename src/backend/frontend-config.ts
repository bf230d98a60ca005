import { appRoot, pageAddress } from "../kit/address";
import { type Fields, recordOf, textOf } from "../kit/read";
import { settings } from "./settings";

/**
 * The installation's configuration. A host (the Android app, a website build) may set a record of the same name
 * before the page's components run; each of its keys replaces a default whole.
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
  /** A part of the production service's address, which the social layer's host may not connect to. */
  productionReference?: string;
  /** A host of this installation connects the social layer: pages wait for it a moment. */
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

/** The installation's configuration as it stands now, also on a page that doesn't load it. */
export const installation = (): FrontendConfig => window.RerozoraFrontendConfig ?? defaults();

/** The logo of the installed distribution, as a path from the app's root folder. */
function logoPath({ distribution, logoVariants } = installation()): string {
  const { [distribution]: own, direct } = recordOf(logoVariants);
  return textOf(own) || textOf(direct) || "assets/rerozora-logo-gateway.png";
}

/** The service's own logos are drawings too, at a tenth of the weight. */
export const logoAddress = (): string =>
  new URL(logoPath().replace(/(\/rerozora-logo-(?:gateway|teal-supplied))\.png$/, "$1.svg"), appRoot()).href;
