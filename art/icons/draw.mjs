/*
 * Draws the app's icons, logos and interface pictures into the public assets folder, from the top
 * down as the module loads. Icon lists go through `drawIcons`, which lights a drawing, has
 * `iconPng` find a quality that fits the size limit, and refuses a look already in `keyOf`. Logos
 * and larger pictures go through `draw` at a fixed high quality. All output ends in `save`, and an
 * error stops the run with the earlier files already written.
 */
import { createHash } from "node:crypto";
import { mkdir, writeFile } from "node:fs/promises";
import { dirname } from "node:path";
import { fileURLToPath } from "node:url";
import sharp from "sharp";
import { appIcon } from "./app-icon.mjs";
import { drawingOf } from "./drawings.mjs";
import { gauge } from "./gauge.mjs";
import { litSquare } from "./light.mjs";
import { lavender, mark, teal } from "./logo.mjs";
import { phone } from "./phone.mjs";
import { batch2, batch3, generated, main, standalone } from "./pictures.mjs";
import { researchHeader } from "./research-header.mjs";
import { socialIcon } from "./social-icon.mjs";
import { wordmark } from "./wordmark.mjs";

/**
 * The closing slash matters: without it, `new URL(name, assets)` would replace `assets` instead of
 * adding to it.
 */
const assets = new URL("../../public/assets/", import.meta.url);
/**
 * From the SHA-1 of a finished PNG to its icon's key. It is shared by all four lists, so a repeat
 * across lists is caught too.
 */
const keyOf = new Map();

await drawIcons(generated, { "rerozora-icons/generated/": 192 });
await drawIcons(main, { "rerozora-icons/": 192, "rerozora-icons/compact/": 96 });
await drawIcons(batch2, { "rerozora-icons/batch2/": 192 });
await drawIcons(batch3, { "rerozora-icons/batch3/": 192 });
for (const [name, picture] of Object.entries(standalone)) {
  await save(`${name}.png`, await iconPng(await litSquare(drawingOf(picture)), 192));
}

// The pages use the SVG files, which are a tenth of the size. The PNG files are for hosts and other uses.
for (const [name, svg, width, height] of [
  ["rerozora-logo-gateway", logo(lavender), 512, 512],
  ["rerozora-logo-teal-supplied", logo(teal), 512, 512],
  ["rerozora-wordmark-supplied", wordmark(), 1200, 200],
]) {
  await draw(name, svg, width, height);
  // Line breaks and indents go without leaving a space, so a tag in these SVGs must stay on one
  // line or its attributes would run together.
  await save(`${name}.svg`, svg.replace(/\n\s*/g, ""));
}

/**
 * A smaller mark leaves more margin: (512 - 400) / 2 = 56 units here, but 91 for the maskable
 * icon, whose edges a system may cut away.
 */
const rounded = appIcon({ corner: 112, markSize: 400 });
const uncut = appIcon({ corner: 0, markSize: 380 });
const trimmable = appIcon({ corner: 0, markSize: 330 });
await draw("web-icons/icon-192", rounded, 192, 192);
await draw("web-icons/icon-512", rounded, 512, 512);
await draw("web-icons/icon-maskable-512", trimmable, 512, 512);
await draw("web-icons/apple-touch-icon", uncut, 180, 180);

await draw("autofill/crystal-autofill-bar", gauge, 960, 160);
await draw("phone/rerozora-phone-shell", await phone(), 720, 1280);
await draw("search-web-header-reference", await researchHeader(), 1200, 420);

for (const name of ["discord", "tiktok", "x"]) await save(`social/${name}.svg`, socialIcon(name));

function logo(colours) {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 512 512">${mark(colours)}</svg>`;
}

/** Draws a list of icons in each size. Members see them side by side, so no two of them may look the same. */
async function drawIcons(list, sizes) {
  for (const [key, picture] of Object.entries(list)) {
    const svg = await litSquare(drawingOf(picture));
    for (const [folder, size] of Object.entries(sizes)) {
      const png = await iconPng(svg, size);
      const look = createHash("sha1").update(png).digest("hex");
      if (keyOf.has(look)) throw new Error(`${key} looks like ${keyOf.get(look)}`);
      keyOf.set(look, key);
      await save(`${folder}${key}.png`, png);
    }
  }
}

/** The best quality that is still small enough for a page full of icons. */
async function iconPng(svg, size) {
  // The first quality that fits wins: with 9000 bytes at 75 and 7800 at 65, the second is
  // returned.
  for (const quality of [75, 65, 55, 45]) {
    const png = await rasterised(svg, size, size, quality);
    if (png.length <= 8000) return png;
  }
  throw new Error("An icon is too detailed for its size");
}

async function draw(name, svg, width, height) {
  await save(`${name}.png`, await rasterised(svg, width, height, 95));
}

function rasterised(svg, width, height, quality) {
  // The high density makes the SVG large before it is scaled down. `resize` crops when proportions
  // differ, so width and height should match the viewBox.
  return sharp(Buffer.from(svg), { density: 96 * 4 })
    .resize(width, height)
    .png({ palette: true, quality, effort: 10 })
    .toBuffer();
}

async function save(name, content) {
  const file = fileURLToPath(new URL(name, assets));
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, content);
}
