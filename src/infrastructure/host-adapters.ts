/*
 * Reads what the host has put into the page's global configuration: its adapters and the facts
 * about the installation. Missing facts get fixed defaults, so callers don't have to handle their
 * absence.
 */
import { type Fields, recordOf } from "../kit/read";
import type { GenerationAdapter } from "./core/generation-boundary";
import type { InstallationContext } from "./core/health-event";
import type { TelemetryAdapter } from "./core/health-monitor";
import type { ConfigurationLoader } from "./core/remote-configuration";
import type { NativeUpdates, WebUpdates } from "./core/update-manager";

/** What an installation's host can connect. Each adapter is optional, and may fail, hang or return something wrong. */
export interface HostAdapters {
  telemetry?: TelemetryAdapter;
  telemetryConsent?: boolean;
  remoteConfiguration?: ConfigurationLoader;
  nativeUpdates?: NativeUpdates;
  webUpdates?: WebUpdates;
  generation?: GenerationAdapter;
  founderHost?: { registerSections?(sections: unknown): unknown };
}

/**
 * Looks at the window on each call instead of keeping the object, so a configuration that is set
 * later is still found.
 */
const configuration = (): Fields => window.RerozoraFrontendConfig ?? {};

export const hostAdapters = (): HostAdapters => recordOf(configuration().infrastructure);

export function installationContext(): InstallationContext {
  const { platform, distribution, buildInfo } = configuration();
  // The build information goes through recordOf first, because the host may have left it out.
  const { version } = recordOf(buildInfo);
  // A falsy value gets the default, and other values become strings: a version given as the number
  // 12 is reported as "12".
  return {
    platform: String(platform || "web"),
    distribution: String(distribution || "direct"),
    appVersion: String(version || "unknown"),
  };
}
