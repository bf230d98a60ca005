import { createHash } from "node:crypto";
import { mkdir, writeFile } from "node:fs/promises";
import { dirname } from "node:path";
import { fileURLToPath } from "node:url";
import sharp from "sharp";
import { drawingOf } from "./drawings.mjs";
import { litSquare } from "./light.mjs";
import * as pictures from "./pictures.mjs";

const assets = new URL("../../public/assets/", import.meta.url);

/** Where each list's icons go, and how large. */
const places = {
  generated: [["generated/", 192]],
  main: [
    ["", 192],
    ["compact/", 96],
  ],
  batch2: [["batch2/", 192]],
  batch3: [["batch3/", 192]],
};

const drawnFrom = new Map();

for (const [list, keys] of Object.entries(pictures)) {
  for (const [key, picture] of Object.entries(keys)) {
    const svg = await litSquare(drawingOf(picture));
    refuseRepeat(svg, key);
    for (const [folder, size] of places[list]) {
      await save(`rerozora-icons/${folder}${key}.png`, await icon(svg, size));
    }
  }
}

function refuseRepeat(svg, key) {
  const mark = createHash("sha1").update(svg).digest("hex");
  const other = drawnFrom.get(mark);
  if (other) throw new Error(`${key} looks like ${other}`);
  drawnFrom.set(mark, key);
}

/** The finest rendering that stays light enough for a page full of icons. */
async function icon(svg, size) {
  for (const quality of [75, 65, 55, 45]) {
    const png = await rasterised(svg, size, size, quality);
    if (png.length <= 8000) return png;
  }
  throw new Error("An icon is too detailed for its size");
}

function rasterised(svg, width, height, quality) {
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
