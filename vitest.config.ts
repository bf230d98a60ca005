import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { chromiumLaunch } from "./build/chromium";
import { writtenTexts } from "./build/written-texts";

const ignored = ["**/node_modules/**", "dist/**", "art/**"];
const { RANDOM_RUNS, FIRST_SEED } = process.env;

/** These share one local backend. */
const withService = ["local-backend/**/*.test.ts", "**/*.backend.test.ts"];

export default defineConfig(async () => ({
  publicDir: "public",
  // The settings in a `.env` file are only for builds.
  envDir: false as const,
  plugins: [writtenTexts()],
  test: {
    // A busy machine takes long to start a database or a browser. The limit is so high because a test that exceeds it
    // keeps running, and then types into the next test. There is no limit if `RANDOM_RUNS` asks for more random runs.
    testTimeout: RANDOM_RUNS ? 0 : 180_000,
    hookTimeout: 180_000,
    // The first test that needs a module may have to wait long for it.
    expect: { poll: { timeout: 30_000 } },
    // Sometimes the browser crashes when it starts.
    retry: 1,
    // Each test of the transport makes its own client, and the client library warns about that.
    onConsoleLog: (text: string) => !text.includes("Multiple GoTrueClient instances"),
    projects: [
      {
        extends: true as const,
        test: {
          name: "rules",
          include: ["**/*.test.ts"],
          exclude: [...ignored, "**/*.screen.test.ts", ...withService],
          // Pure functions don't need separate processes, whose start would take most of the time.
          pool: "threads" as const,
          isolate: false,
        },
      },
      {
        extends: true as const,
        test: {
          name: "with the service",
          include: withService,
          exclude: ignored,
          globalSetup: "local-backend/for-tests.ts",
        },
      },
      {
        extends: true as const,
        test: {
          name: "screens",
          include: ["src/**/*.screen.test.ts"],
          exclude: ignored,
          setupFiles: "build/empty-device.ts",
          // The tests run in a browser, which can't read the environment, so it gets these values from here.
          env: { RANDOM_RUNS, FIRST_SEED },
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: await chromiumLaunch() }),
            instances: [{ browser: "chromium" as const, viewport: { width: 390, height: 844 } }],
          },
        },
      },
    ],
  },
}));
