import { type AddressInfo, createServer } from "node:net";
import { availableParallelism } from "node:os";
import { defineConfig } from "@playwright/test";
import { chromiumLaunch } from "./build/chromium";

// A fixed port may be in use, for instance by the server of an aborted run. The workers get this port from the
// environment.
process.env.JOURNEYS_PORT ??= String(await freePort());
const PORT = Number(process.env.JOURNEYS_PORT);

export default defineConfig({
  testDir: "journeys",
  testMatch: "*.journey.ts",
  outputDir: "test-results",
  fullyParallel: true,
  // One for each core, but not many more: they share one backend and would have to wait for it.
  workers: Math.min(availableParallelism(), 8),
  forbidOnly: Boolean(process.env.CI),
  reporter: "list",
  // The longest journeys take ten seconds alone, and many times that on a busy machine. Single steps are much faster
  // and have shorter limits, so that a real fault is reported before the whole time is over.
  timeout: 90_000,
  expect: { timeout: 20_000 },
  // Sometimes the browser crashes when it starts. The report names the journeys that needed a second try.
  retries: 1,
  use: {
    actionTimeout: 45_000,
    baseURL: `http://localhost:${PORT}`,
    viewport: { width: 390, height: 844 },
    locale: "en-GB",
    // Only the journey about the service worker allows it, because it makes each browser load the whole site first.
    serviceWorkers: "block",
    launchOptions: await chromiumLaunch(),
    screenshot: "only-on-failure",
  },
  webServer: {
    command: `npx vite preview --port ${PORT} --strictPort --bypass-lock`,
    // This address answers once the data is open, so that the first journeys don't have to wait for that.
    url: `http://localhost:${PORT}/auth/v1/settings`,
    reuseExistingServer: false,
    timeout: 180_000,
    env: { LOCAL_BACKEND_DATA: "memory", LOCAL_BACKEND_TESTS: "1", VITE_CONFIG_NATIVE_IGNORE_WARNING: "true" },
    stdout: "pipe",
  },
});

function freePort(): Promise<number> {
  return new Promise((found, fail) => {
    const server = createServer().once("error", fail);
    server.listen(0, "localhost", () => {
      const { port } = server.address() as AddressInfo;
      server.close(() => found(port));
    });
  });
}
