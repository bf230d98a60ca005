import { resolve } from "node:path";
import journeys from "../playwright.config";

/** `npx vite build && npx playwright test --config bench/bench.config.ts library`: figures to read, not to pass. */
export default {
  ...journeys,
  testDir: ".",
  testMatch: "*.bench.ts",
  workers: 1,
  timeout: 120_000,
  // The plain page beside a measured one stands in a frame, which the site's own pages may not open.
  use: { ...journeys.use, bypassCSP: true },
  webServer: { ...journeys.webServer, cwd: resolve(import.meta.dirname, "..") },
};
