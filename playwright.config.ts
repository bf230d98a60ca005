import { type AddressInfo, createServer } from "node:net";
import { availableParallelism } from "node:os";
import { defineConfig } from "@playwright/test";
import { chromiumLaunch } from "./build/chromium";

// Any fixed one may be taken, if only by the server of a run that was broken off. The workers are told of this one.
process.env.JOURNEYS_PORT ??= String(await freePort());
const PORT = Number(process.env.JOURNEYS_PORT);

export default defineConfig({
  testDir: "journeys",
  testMatch: "*.journey.ts",
  outputDir: "test-results",
  fullyParallel: true,
  // One for each core. They share one backend, which many more would keep waiting.
  workers: Math.min(availableParallelism(), 8),
  forbidOnly: Boolean(process.env.CI),
  reporter: "list",
  // The longest take ten seconds by themselves, and many times that where others need the machine too. What a press or
  // an answer leads to comes much sooner, so that a real fault is said before the whole time is over.
  timeout: 90_000,
  expect: { timeout: 20_000 },
  // Now and then the browser itself crashes as it starts. What needed a second try is named in the end.
  retries: 1,
  use: {
    actionTimeout: 45_000,
    baseURL: `http://localhost:${PORT}`,
    viewport: { width: 390, height: 844 },
    locale: "en-GB",
    // Only the journey that is about it fills a browser with the site first.
    serviceWorkers: "block",
    launchOptions: await chromiumLaunch(),
    screenshot: "only-on-failure",
  },
  webServer: {
    command: `npx vite preview --port ${PORT} --strictPort --bypass-lock`,
    // It answers once its data is open, so that the first journeys don't wait for that.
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
