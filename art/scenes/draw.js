// Draws every picture, or only those whose file name contains one of the words given: node draw.js castle portrait
import { mkdir, writeFile } from "node:fs/promises";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { render, toPng, toSvg, toWebp } from "./kit/finish.js";
import * as app from "./pictures/app.js";
import { characters } from "./pictures/characters.js";
import { glasshouse } from "./pictures/glasshouse.js";
import { portraitSheet } from "./pictures/portrait-sheet.js";

const root = join(dirname(fileURLToPath(import.meta.url)), "../..");
const assets = (name) => join(root, "public/assets", name);
const library = (name) => join(root, "local-backend/seeds/library/pictures", `${name}.webp`);

const painting = (file, w, h, paint, look = {}) => ({
  file,
  make: async () => {
    const pixels = await render(paint(w, h), w, h, look);
    return file.endsWith(".png") ? toPng(pixels, look) : toWebp(pixels, look.quality);
  },
});

const pictures = [
  { file: assets("glasshouse.svg"), make: () => toSvg(glasshouse(1200, 800), 1200, 800) },
  painting(assets("reference-clean-portraits.png"), 1120, 1952, portraitSheet, { grain: 0, dark: 0, bloom: 0.25, colors: 128, dither: 0.2 }),
  painting(assets("moonlit-hall-background.png"), 800, 1000, app.moonlitHall, { grain: 0 }),
  painting(assets("royal-banquet.webp"), 1280, 800, app.royalBanquet),
  painting(assets("moonlit-castle.png"), 1120, 700, app.moonlitCastle, { grain: 0 }),
  painting(assets("castle-header.webp"), 1440, 600, app.castleHeader),
  painting(assets("chat-background.webp"), 1080, 1440, app.chatBackground),
  painting(assets("default-scene.png"), 960, 600, app.defaultScene, { grain: 0 }),
  ...Object.entries(characters).map(([name, paint]) => painting(library(name), 640, 800, paint, { dark: 0.4 })),
];

const wanted = process.argv.slice(2);
for (const { file, make } of pictures) {
  if (wanted.length && !wanted.some((word) => file.includes(word))) continue;
  const bytes = await make();
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, bytes);
  console.log(`${Math.round(bytes.length / 1024)} KB`.padStart(7), file.slice(root.length + 1));
}
