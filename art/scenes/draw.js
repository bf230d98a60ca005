// Draws every picture, or only those whose file name contains one of the words given: node draw.js castle portrait
import { mkdir, readdir, writeFile } from "node:fs/promises";
import { basename, dirname, join } from "node:path";
import { fileURLToPath } from "node:url";
import { render, toPng, toSvg, toWebp } from "./kit/finish.js";
import { castleHeader, chatBackground, defaultScene, moonlitCastle } from "./pictures/castles.js";
import { CATEGORY_EMBLEMS, emblem, RECORD_EMBLEMS } from "./pictures/emblems.js";
import { glasshouse } from "./pictures/glasshouse.js";
import { moonlitHall, royalBanquet } from "./pictures/halls.js";
import { archWithCat, MEMORY_PICTURES, memoryLibrary } from "./pictures/memories.js";
import { portraitSheet } from "./pictures/portrait-sheet.js";

const here = dirname(fileURLToPath(import.meta.url));
/**
 * Two folders up from this one. The output paths start here, and the log cuts this part off again.
 */
const root = join(here, "../..");
const assets = (name) => join(root, "public/assets", name);

/**
 * Pairs a file with the work that makes it. Nothing is painted until the loop at the end calls
 * `make`, so pictures that are skipped cost no rendering. The same `look` goes to the renderer and
 * the encoder.
 */
const painting = (file, w, h, paint, look = {}) => ({
  file,
  make: async () => {
    const pixels = await render(await paint(w, h), w, h, look);
    // The file's extension picks the encoder: ".png" gives a PNG and anything else a WebP.
    return file.endsWith(".png") ? toPng(pixels, look) : toWebp(pixels, look);
  },
});

/**
 * The picture is the module's default export. A wrong name rejects here and stops the program
 * before anything is drawn.
 */
const paintOf = async (folder, name) => (await import(`./pictures/${folder}/${name}.js`)).default;

/** Each file in the folder draws one picture of the library, which gets the file's name. */
async function libraryPictures(folder, w, h, look) {
  // Everything in the folder counts as a picture, so a helper module placed there would be taken
  // for one too.
  const files = await readdir(join(here, "pictures", folder));
  return Promise.all(
    files.sort().map(async (file) => {
      const name = basename(file, ".js");
      // "hut-eleven.js" becomes "hut-eleven.webp". Characters and stories share this output
      // folder, so a name used in both would be overwritten by the story, which is drawn later.
      const picture = join(root, "local-backend/seeds/library/pictures", `${name}.webp`);
      return painting(picture, w, h, await paintOf(folder, name), look);
    }),
  );
}

/** Imported stories are shown with pictures of places from the library. */
const importedPictures = () =>
  Promise.all(
    Object.entries({
      blackridge: "hut-eleven",
      campfire: "fire-tower",
      letter: "winter-mail",
      harbour: "skerry-light",
      library: "overdue-books",
    }).map(async ([name, story]) => {
      // The story's own painting, at 640 by 400 instead of 960 by 600. The proportions are the
      // same, but the file gets the imported story's name: "hut-eleven" is saved as
      // "blackridge.webp".
      const paint = await paintOf("stories", story);
      return painting(assets(`features/imported-history/${name}.webp`), 640, 400, paint, { limit: 30_000 });
    }),
  );

/** The sample characters for a story that has no cast yet. */
const SAMPLE_CAST = ["ines", "tobias", "noor", "odalys", "finch", "seraphine", "lucan", "tamsin", "anne"];

/**
 * The whole list is built before the words are applied, so the library modules are loaded even
 * when one picture is wanted. Emblems get a number from their place in their list (3, 4 and so on
 * for categories, from 23 for records). Inserting one in the middle therefore changes the number
 * of those after it.
 */
const pictures = [
  { file: assets("glasshouse.svg"), make: () => toSvg(glasshouse(1200, 800), 1200, 800) },
  painting(assets("reference-clean-portraits.png"), 1120, 1980, portraitSheet, {
    grain: 0,
    dark: 0,
    bloom: 0.25,
    colors: 128,
    dither: 0.2,
  }),
  // The same picture for the pages, at a third of the size.
  painting(assets("reference-clean-portraits.webp"), 1120, 1980, portraitSheet, {
    grain: 0,
    dark: 0,
    bloom: 0.25,
    limit: 48_000,
  }),
  painting(assets("moonlit-hall-background.png"), 800, 1000, moonlitHall, { grain: 0 }),
  painting(assets("royal-banquet.webp"), 1280, 800, royalBanquet),
  painting(assets("moonlit-castle.png"), 1120, 700, moonlitCastle, { grain: 0 }),
  // The same picture for the pages' styles, at a sixth of the size. Phones use the small versions, which look the same
  // there.
  painting(assets("moonlit-castle.webp"), 1120, 700, moonlitCastle),
  painting(assets("moonlit-castle-small.webp"), 720, 450, moonlitCastle, { grain: 0, limit: 9_000 }),
  painting(assets("castle-header.webp"), 1440, 600, castleHeader, { grain: 2, limit: 24_000 }),
  painting(assets("castle-header-small.webp"), 720, 300, castleHeader, { grain: 0, limit: 5_500 }),
  painting(assets("chat-background.webp"), 1080, 1440, chatBackground, { limit: 120_000 }),
  painting(assets("default-scene.png"), 960, 600, defaultScene, { grain: 0 }),
  painting(assets("features/world-bible/hero-library.webp"), 1280, 480, moonlitHall, { limit: 40_000 }),
  painting(assets("features/world-bible/side-arch-cat.webp"), 360, 640, archWithCat, { limit: 12_000 }),
  ...CATEGORY_EMBLEMS.map(([name, icon], at) =>
    painting(assets(`features/world-bible/${name}.webp`), 320, 400, emblem(icon, at + 3), { limit: 9_000 }),
  ),
  painting(assets("features/memories/hero-library.webp"), 1280, 480, memoryLibrary, { limit: 40_000 }),
  ...MEMORY_PICTURES.map(([name, paint]) =>
    painting(assets(`features/memories/${name}.webp`), 640, 480, paint, { limit: 18_000 }),
  ),
  ...RECORD_EMBLEMS.map(([name, icon], at) =>
    painting(assets(`features/${name}.webp`), 320, 400, emblem(icon, at + 23), { limit: 9_000 }),
  ),
  ...(await importedPictures()),
  ...(await Promise.all(
    SAMPLE_CAST.map(async (name) =>
      painting(assets(`features/cast-characters/${name}.webp`), 640, 800, await paintOf("characters", name), {
        dark: 0.4,
        width: 240,
        limit: 7_000,
      }),
    ),
  )),
  ...(await libraryPictures("characters", 640, 800, { dark: 0.4 })),
  ...(await libraryPictures("stories", 960, 600)),
];

/**
 * The first two arguments are Node and this script. With no words left, all pictures are drawn.
 */
const wanted = process.argv.slice(2);
for (const { file, make } of pictures) {
  // The match is case-sensitive and ignores folders: "memories" does not select that folder, while
  // "hero-library" selects the files of that name in both folders.
  if (wanted.length && !wanted.some((word) => basename(file).includes(word))) continue;
  // One picture at a time, so an error leaves the earlier files written and the later ones
  // untouched.
  const bytes = await make();
  await mkdir(dirname(file), { recursive: true });
  await writeFile(file, bytes);
  // The size is rounded and padded to seven characters to line up the paths: 30,000 bytes shows as
  // "  29 KB". The extra 1 drops the separator after the root.
  console.log(`${Math.round(bytes.length / 1024)} KB`.padStart(7), file.slice(root.length + 1));
}
