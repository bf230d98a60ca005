/*
 * Creates a page's single set of infrastructure objects from the published core classes and the
 * host's adapters, and publishes them as one layer. The health monitor comes early because the
 * update panel and the generation boundary report through it. Consent is kept apart from these
 * objects in `telemetryConsent`, which combines the host's permission with the member's choice.
 */
import { savedAnalyticsChoice } from "../backend/consent";
import { announceNow, onPageEvent } from "../kit/events";
import { findPublished, publish } from "../kit/publish";
import { deviceStore } from "../kit/storage";
import { whenPageVisible } from "../kit/wait";
import type { GenerationBoundary } from "./core/generation-boundary";
import type { InstallationContext } from "./core/health-event";
import type { HealthMonitor } from "./core/health-monitor";
import type { RemoteConfiguration } from "./core/remote-configuration";
import type { UpdateManager } from "./core/update-manager";
import { hostAdapters, installationContext } from "./host-adapters";
import { updatePanel } from "./update-panel";
import { type WorkGuard, workGuard } from "./work-guard";

/**
 * Connects a page with the installation that it runs in. Everything that goes beyond the page needs an adapter of the
 * host. Without adapters no telemetry is sent, the configuration keeps its defaults, and updates are unavailable.
 */
export interface Infrastructure {
  readonly health: HealthMonitor;
  readonly remote: RemoteConfiguration;
  readonly updates: UpdateManager;
  readonly generation: GenerationBoundary;
  readonly work: WorkGuard;
  readonly context: InstallationContext;
  readonly wrapApi: HealthMonitor["wrapApi"];
  setTelemetryConsent(value: unknown): void;
}

declare global {
  interface Window {
    RerozoraInfrastructure?: Infrastructure;
  }
}

export function infrastructureLayer(): void {
  const core = findPublished("RerozoraInfrastructureCore");
  // Requires `infrastructureCore` to have run. An existing layer stays, so calling this twice adds
  // no second set of listeners.
  if (!core || window.RerozoraInfrastructure) return;
  const adapters = hostAdapters();
  const context = Object.freeze(installationContext());
  const work = workGuard(document);
  const health = new core.HealthMonitor({ context, transport: adapters.telemetry });
  const setTelemetryConsent = telemetryConsent(health, adapters.telemetryConsent === true);
  const remote = new core.RemoteConfiguration({
    context,
    storage: deviceStore,
    transport: adapters.remoteConfiguration,
    onChange: (snapshot) => announceNow("rerozora:remote-configuration", snapshot),
  });
  // Gives listeners the starting state, as `onChange` tells them only about later snapshots.
  announceNow("rerozora:remote-configuration", remote.snapshot());
  const updates = new core.UpdateManager({
    platform: context.platform,
    bridge: adapters.nativeUpdates,
    web: adapters.webUpdates,
    work,
    installedVersion: context.appVersion === "unknown" ? undefined : context.appVersion,
    // The panel needs the manager and this callback needs the panel, so `panel` is looked up only
    // when a change arrives. A call before the panel is created below would throw.
    onChange: () => panel.show(),
  });
  const panel = updatePanel({ updates, health, platform: context.platform });
  const generation = new core.GenerationBoundary({ adapter: adapters.generation, health });
  publish("RerozoraInfrastructure", {
    health,
    remote,
    updates,
    generation,
    work,
    context,
    wrapApi: (api, methods) => health.wrapApi(api, methods),
    setTelemetryConsent,
  });

  // Neither listener passes the event on, so the error's text and stack don't enter the health
  // report from here.
  window.addEventListener("error", () => health.exception());
  window.addEventListener("unhandledrejection", () => health.exception());
  if (!adapters.remoteConfiguration) return;
  void remote.refresh();
  whenPageVisible(() => void remote.refresh());
}

/**
 * Telemetry is sent if the host allows it, or if the member has allowed it on this page. Once the member refuses, it
 * stops on every page at once.
 */
function telemetryConsent(health: HealthMonitor, isAllowed: boolean): (value: unknown) => void {
  // Only a saved `false` is a refusal. A member who has not chosen yet leaves the decision to the
  // host's permission.
  let isRefused = savedAnalyticsChoice(deviceStore) === false;
  const apply = () => health.configure({ consent: isAllowed && !isRefused });
  onPageEvent("rerozora:consent-changed", () => {
    isRefused = savedAnalyticsChoice(deviceStore) === false;
    apply();
  });
  onPageEvent("rerozora:telemetry-consent", (choice) => {
    isRefused = choice !== true;
    // A yes grants permission even where the host gave none. A no leaves `isAllowed` untouched,
    // since `isRefused` already stops the sending.
    isAllowed ||= !isRefused;
    apply();
  });
  apply();
  return (value) => {
    // Changes the host's side only. After a refusal, `setTelemetryConsent(true)` still gives `true
    // && !true`, so nothing is sent until the member agrees.
    isAllowed = value === true;
    apply();
  };
}
