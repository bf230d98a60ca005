// The commands of `package.json`: install the packages when they are missing or out of date, then run the steps in
// turn. Needs nothing but Node, since it runs before anything is installed.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";

const build = ["Building the site", "vite build --logLevel warn"];
const vitest = ["Rules and screens", "vitest run"];
const journeys = ["Journeys through the built site", "playwright test"];

const STEPS = {
  start: [["Starting the site with its local backend", "vite"]],
  test: [
    ["Types", "tsc -p tsconfig.json"],
    ["Types of the tools and the local backend", "tsc -p tsconfig.node.json"],
    ["Style", "biome check --error-on-warnings"],
    vitest,
    build,
    journeys,
  ],
  vitest: [vitest],
  journeys: [build, journeys],
  build: [build],
};

/**
 * The settings of this machine that a command ignores. Only the build may use the hosted service, since tests sign up
 * members. They also expect a site without any settings.
 */
const IGNORED = { build: /^$/, start: /^VITE_(BACKEND|HOST)_/ }[process.argv[2]] ?? /^VITE_/;

const steps = STEPS[process.argv[2]];
if (!steps) throw new Error(`Choose one of: ${Object.keys(STEPS).join(", ")}.`);

// The versions of Node that the packages support. On others the installation seems complete, but isn't.
const [major, minor] = process.versions.node.split(".").map(Number);
if (!(major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19))) {
  console.error(`✗ This needs Node 20 (from 20.19) or 22.12 and later. This is ${process.version}.`);
  process.exit(1);
}

const root = fileURLToPath(new URL("..", import.meta.url));
const run = (command) =>
  spawnSync(command, {
    cwd: root,
    stdio: "inherit",
    shell: true,
    env: {
      ...Object.fromEntries(Object.entries(process.env).filter(([name]) => !IGNORED.test(name))),
      ...(process.argv[2] === "build" && { FOR_SERVICE: "yes" }),
      // The configuration is TypeScript that Vite bundles itself; Node 20 can't read it natively.
      VITE_CONFIG_NATIVE_IGNORE_WARNING: "true",
    },
  }).status ?? 1;

installWhatIsMissing();
for (const step of steps) {
  const [title, command] = step;
  console.log(`\n▸ ${title}`);
  // `npm run journeys -- chat -g "part of its title"` runs only some of them.
  const given = step === steps.at(-1) ? process.argv.slice(3).map((word) => JSON.stringify(word)) : [];
  const status = run([command, ...given].join(" "));
  if (status !== 0) {
    console.error(`\n✗ ${title}: failed.`);
    process.exit(status);
  }
}

function installWhatIsMissing() {
  const stamp = new URL("../node_modules/.installed-from", import.meta.url);
  const wanted = createHash("sha256")
    .update(readFileSync(new URL("../package-lock.json", import.meta.url)))
    .update(process.version.split(".")[0])
    .digest("hex");
  if (existsSync(stamp) && readFileSync(stamp, "utf8") === wanted) return;
  console.log("▸ Installing packages (first start, or the lock file has changed)");
  // Hosts that build the site often install only the packages for production, which can't build it.
  const status = run("npm ci --include=dev --no-fund --no-audit");
  if (status !== 0) {
    console.error("✗ The packages could not be installed. See npm's output above for the reason.");
    process.exit(status);
  }
  writeFileSync(stamp, wanted);
}
