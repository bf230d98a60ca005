/*
 * Gathers the core classes, constants and validators in one object and publishes it on the window.
 * It creates no instances and starts nothing.
 */
import { publish } from "../kit/publish";
import { DEFAULT_CONFIG, FEATURE_FLAGS, validConfig } from "./core/configuration-document";
import { GenerationBoundary } from "./core/generation-boundary";
import { HealthMonitor } from "./core/health-monitor";
import { validRelease } from "./core/release";
import { RemoteConfiguration } from "./core/remote-configuration";
import { UPDATE_STATES, UpdateManager } from "./core/update-manager";
import { ERROR_CODES, FEATURES, failure, OPERATIONS } from "./core/vocabulary";

const core = {
  FEATURES,
  OPERATIONS,
  ERROR_CODES,
  failure,
  HealthMonitor,
  RemoteConfiguration,
  DEFAULT_CONFIG,
  FEATURE_FLAGS,
  validConfig,
  UpdateManager,
  GenerationBoundary,
  UPDATE_STATES,
  validRelease,
};

declare global {
  interface Window {
    /**
     * Undefined until `infrastructureCore` has run, so readers have to check for it.
     * `infrastructureLayer` gives up without it, which makes the order of the two calls matter.
     */
    RerozoraInfrastructureCore?: Readonly<typeof core>;
  }
}

/** Publishes the classes for health, configuration and updates. The page makes its own instances, and so can a host. */
export function infrastructureCore(): void {
  publish("RerozoraInfrastructureCore", core);
}
