import { spawnSync } from "node:child_process";
import { existsSync, mkdtempSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join, resolve } from "node:path";
import { brotliDecompressSync } from "node:zlib";
import sparticuz from "@sparticuz/chromium";

/** Among the packages, so that a new version of them unpacks the browser afresh. */
const BROWSER = resolve(import.meta.dirname, "../node_modules/.chromium");

/** The system's fonts, and one besides: without any, pages have no text. */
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
 * The browser of the tests comes with the packages, so that a fresh machine needs nothing but Node. It is built for
 * 64-bit Linux; elsewhere the installed Chrome runs them. `CHROMIUM` names another one.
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
 * Beside its place first: neither a second run at the same time nor the next one after a breakdown finds half of it.
 */
async function unpackBrowser(): Promise<void> {
  const folder = mkdtempSync(`${BROWSER}-`);
  const temporary = process.env.TMPDIR;
  // Otherwise it is put where another user or another version may have left theirs.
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

/** What a bare system lacks. Where they exist, the system's own are surer to suit it. */
function unpackLibraries(folder: string): void {
  const packed = join(createRequire(import.meta.url).resolve("@sparticuz/chromium"), "../../../bin/al2023.tar.br");
  spawnSync("tar", ["-x", "-C", folder], { input: brotliDecompressSync(readFileSync(packed)) });
}
