import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { chromiumLaunch } from "./build/chromium";
import { writtenTexts } from "./build/written-texts";

const ignored = ["**/node_modules/**", "dist/**", "art/**"];
const { EVENINGS, FIRST_EVENING } = process.env;

/** These share one local backend. */
const withService = ["local-backend/**/*.test.ts", "**/*.backend.test.ts"];

export default defineConfig(async () => ({
  publicDir: "public",
  // What a `.env` file says is for a build.
  envDir: false as const,
  plugins: [writtenTexts()],
  test: {
    // A loaded machine takes its time to start a database or a browser; a real hang still ends.
    // What has run out of time goes on and types into the next test, so that the time is long. Whoever asks for more
    // evenings has it.
    testTimeout: EVENINGS ? 0 : 180_000,
    hookTimeout: 180_000,
    // The first screen that needs a module may wait long for it.
    expect: { poll: { timeout: 30_000 } },
    // Now and then the browser itself crashes as it starts.
    retry: 1,
    // Each test of the transport makes a client of its own, which the client library remarks on.
    onConsoleLog: (text: string) => !text.includes("Multiple GoTrueClient instances"),
    projects: [
      {
        extends: true as const,
        test: {
          name: "rules",
          include: ["**/*.test.ts"],
          exclude: [...ignored, "**/*.screen.test.ts", ...withService],
          // Pure functions need no process of their own, whose start would take most of the time.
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
          // A browser doesn't know by itself how many made-up evenings are wanted.
          env: { EVENINGS, FIRST_EVENING },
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
