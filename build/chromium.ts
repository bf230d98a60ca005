import { spawnSync } from "node:child_process";
import { existsSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join, resolve } from "node:path";
import { brotliDecompressSync } from "node:zlib";
import sparticuz from "@sparticuz/chromium";

/** In `node_modules`, so that a new version of the packages unpacks the browser again. */
const BROWSER = resolve(import.meta.dirname, "../node_modules/.chromium");

/** The system's fonts, and one that comes with the browser. Without any font, pages show no text. */
const FONTS = `<?xml version="1.0"?>
<fontconfig>
  <include ignore_missing="yes">/etc/fonts/fonts.conf</include>
  <dir prefix="relative">fonts</dir>
</fontconfig>
`;

interface Launch {
  executablePath?: string;
  channel?: string;
  args: string[];
  env?: Record<string, string | undefined>;
}

/**
 * The tests' browser comes with the packages, so that a new machine needs only Node. It is built for 64-bit Linux.
 * Other systems use the installed Chrome. `CHROMIUM` can name another browser.
 */
export async function chromiumLaunch(): Promise<Launch> {
  const args = ["--disable-quic", "--disable-background-networking", "--disable-component-update", "--disable-sync"];
  if (process.env.CHROMIUM) return { executablePath: process.env.CHROMIUM, args };
  if (process.platform !== "linux" || process.arch !== "x64") return { channel: "chrome", args };
  if (!existsSync(BROWSER)) await unpackBrowser();
  const libraries = [join(BROWSER, "lib"), process.env.LD_LIBRARY_PATH].filter(Boolean).join(":");
  const env = { ...process.env, LD_LIBRARY_PATH: libraries, FONTCONFIG_FILE: join(BROWSER, "fonts.conf") };
  return { executablePath: join(BROWSER, "chromium"), args, env };
}

/**
 * Unpacks the browser into a temporary folder, which is then renamed. So neither a second run at the same time nor the
 * next run after a crash finds half a browser.
 */
async function unpackBrowser(): Promise<void> {
  const folder = mkdtempSync(`${BROWSER}-`);
  const temporary = process.env.TMPDIR;
  // Otherwise it would be unpacked into the shared temporary folder, which may have the browser of another user or
  // version.
  process.env.TMPDIR = folder;
  const browser = await sparticuz.executablePath().finally(() => {
    if (temporary === undefined) delete process.env.TMPDIR;
    else process.env.TMPDIR = temporary;
  });
  writeFileSync(join(folder, "fonts.conf"), FONTS);
  if (spawnSync(browser, ["--version"]).status !== 0) unpackLibraries(folder);
  try {
    renameSync(folder, BROWSER);
  } catch (failure) {
    rmSync(folder, { recursive: true });
    if (!existsSync(BROWSER)) throw failure;
  }
}

/**
 * Unpacks the libraries that a minimal system lacks. The system's own are used if they exist, because they fit better.
 */
function unpackLibraries(folder: string): void {
  const packed = join(createRequire(import.meta.url).resolve("@sparticuz/chromium"), "../../../bin/al2023.tar.br");
  spawnSync("tar", ["-x", "-C", folder], { input: brotliDecompressSync(readFileSync(packed)) });
}
