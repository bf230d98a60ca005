// `npm start` and `npm test`: install the packages when they are missing or out of date, then run the steps in turn.
// Needs nothing but Node, since it runs before anything is installed.
import { spawnSync } from "node:child_process";
import { createHash } from "node:crypto";
import { existsSync, readFileSync, writeFileSync } from "node:fs";
import { fileURLToPath } from "node:url";

const STEPS = {
  start: [["Starting the site with its local backend", "vite"]],
  test: [
    ["Types", "tsc -p tsconfig.json"],
    ["Types of the tools and the local backend", "tsc -p tsconfig.node.json"],
    ["Style", "biome check --error-on-warnings"],
    ["Rules and screens", "vitest run"],
    ["Building the site", "vite build --logLevel warn"],
    ["Journeys through the built site", "playwright test"],
  ],
};

const steps = STEPS[process.argv[2]];
if (!steps) throw new Error(`Say one of: ${Object.keys(STEPS).join(", ")}.`);

const root = fileURLToPath(new URL("..", import.meta.url));
const run = (command) =>
  spawnSync(command, {
    cwd: root,
    stdio: "inherit",
    shell: true,
    // The configuration is TypeScript that Vite bundles itself; Node 20 can't read it natively.
    env: { ...process.env, VITE_CONFIG_NATIVE_IGNORE_WARNING: "true" },
  }).status ?? 1;

installWhatIsMissing();
for (const [title, command] of steps) {
  console.log(`\n▸ ${title}`);
  const status = run([command, ...process.argv.slice(3)].join(" "));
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
  console.log("▸ Installing packages (the first start, or the lock file has changed)");
  const status = run("npm ci --no-fund --no-audit");
  if (status !== 0) {
    console.error("✗ The packages could not be installed. What npm says above tells why.");
    process.exit(status);
  }
  writeFileSync(stamp, wanted);
}
