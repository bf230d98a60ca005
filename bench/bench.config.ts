import { resolve } from "node:path";
import journeys from "../playwright.config";

/**
 * Run with `npx vite build && npx playwright test --config bench/bench.config.ts library`. These tests print figures to
 * read, and don't fail because of them.
 */
export default {
  ...journeys,
  testDir: ".",
  testMatch: "*.bench.ts",
  workers: 1,
  timeout: 120_000,
  // The plain page for comparison is shown in a frame, which the site's content policy forbids.
  use: { ...journeys.use, bypassCSP: true },
  webServer: { ...journeys.webServer, cwd: resolve(import.meta.dirname, "..") },
};
