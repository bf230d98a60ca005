// A sheet with nine sample portraits. Pages show a single cell of it as a background, which is 448 % as wide as the box
// and placed by percentages. So each cell is where those percentages point, with a margin around it.
import { glow, inside, path, rect, times } from "../kit/draw.js";
import { moon, stars } from "../kit/nature.js";
import { archWindow } from "../kit/places.js";
import { bust, SKIN } from "../kit/portrait.js";

/**
 * The sheet's width divided by the box's width. It must match the size the pages use, or they show
 * the wrong part of the sheet.
 */
const ZOOM = 4.48;
/**
 * Background percentages as fractions. They are shares of the sheet's width minus the box's, not
 * of the full width.
 */
const ACROSS = [0.194, 0.502, 0.808];
const DOWN = [0.3985, 0.6075, 0.8105];

/**
 * A gradient for these cells only. The kit's nature module exports another NIGHT, so importing
 * that one here would clash.
 */
const NIGHT = ["#6a4a8c", "#2b1942"];
/**
 * The order sets the cell, row by row from the top left, so moving an entry changes which portrait
 * the pages show at a position.
 */
const people = [
  {
    name: "knight",
    style: "swept",
    hair: ["#2a1d2c", "#6b5468"],
    skin: SKIN.rose,
    clothes: "armour",
    cloth: ["#4a4a66", "#8d8fb0", "#c9cbe2"],
    extras: ["stubble"],
    stern: true,
    broad: 1.08,
  },
  {
    name: "mage",
    style: "long",
    hair: ["#3a2260", "#9a78d0"],
    skin: SKIN.fair,
    clothes: "robe",
    cloth: ["#3b2466", "#7450ac", "#e8c887"],
    extras: ["circlet"],
    tilt: -4,
  },
  {
    name: "prince",
    style: "swept",
    hair: ["#8a6238", "#e8c07a"],
    skin: SKIN.fair,
    clothes: "uniform",
    cloth: ["#5a1d3d", "#a33a58", "#e8c27a"],
    extras: ["goldcrown"],
    tilt: 3,
  },
  {
    name: "healer",
    style: "loose",
    hair: ["#7a3f2c", "#c98052"],
    skin: SKIN.brown,
    clothes: "gown",
    cloth: ["#6a8f86", "#b5d6c4", "#f3ead8"],
    extras: ["flowers"],
    tilt: 4,
  },
  {
    name: "vampire",
    style: "wet",
    hair: ["#120c1a", "#43324f"],
    skin: ["#ecdfe6", "#b9a5bd"],
    clothes: "coat",
    cloth: ["#1c0d1c", "#4a1c34", "#b3263f"],
    stern: true,
    dark: 0.5,
    lips: "#a3202f",
  },
  {
    name: "wanderer",
    style: "tail",
    hair: ["#2b1c22", "#6f4a44"],
    skin: SKIN.olive,
    clothes: "jersey",
    cloth: ["#5a4636", "#9c7c58", "#e0c79a"],
    extras: ["scarf", "freckles"],
    accent: "#b3563f",
    tilt: -5,
  },
  {
    name: "dancer",
    style: "bun",
    hair: ["#17101f", "#4f3a63"],
    skin: SKIN.deep,
    clothes: "gown",
    cloth: ["#2c1b47", "#6a4a9c", "#e8c27a"],
    extras: ["veil", "earrings"],
    accent: "#8f6bc4",
    tilt: 5,
  },
  {
    name: "scholar",
    style: "braids",
    hair: ["#1a1220", "#4b3644"],
    skin: SKIN.dark,
    clothes: "coat",
    cloth: ["#2d3560", "#5a68a0", "#e0b765"],
    extras: ["glasses"],
    tilt: -3,
    dark: 0.26,
  },
  {
    name: "captain",
    style: "curls",
    hair: ["#4a1f22", "#94503c"],
    skin: SKIN.rose,
    clothes: "coat",
    cloth: ["#17354a", "#3f6f8c", "#c9a05a"],
    extras: ["tricorne", "stubble"],
    accent: "#1a2336",
    tilt: 3,
  },
];

/**
 * The backdrop is chosen by i % 3, which is also the column, and only the chosen function runs.
 * Stars are drawn from 0, 0 and need the shift.
 */
const behind = (i, x, y, w, h) =>
  rect(x, y, w, h, NIGHT) +
  [
    () => archWindow(x + w / 2, y + h, w * 0.74, h * 0.94, "", "#4a3368", { bars: 2, rows: 5 }),
    () => `<g transform="translate(${x} ${y})">${stars(w, h, 34, 3)}</g>${moon(x + w * 0.78, y + h * 0.2, 17)}`,
    () =>
      times(5, (n) =>
        path(
          `M${x + n * w * 0.22} ${y}q14 ${h / 2} 0 ${h}h${w * 0.1}q14 ${-h / 2} 0 ${-h}Z`,
          "#7a3a5c",
          'opacity=".5"',
        ),
      ),
  ][i % 3]() +
  glow(x + w / 2, y + h * 0.45, w * 0.66, "#d9b8f5", 0.42);

export function portraitSheet(w, h) {
  // The tall box, three wide to four high. A sheet 1344 wide gives 300 by 400.
  const cell = { w: w / ZOOM, h: (w / ZOOM) * (4 / 3) };
  // The distance between the first two columns: 1044 * 0.308, about 321.6. That is wider than the
  // box, and the surplus is the margin.
  const pitch = (w - cell.w) * (ACROSS[1] - ACROSS[0]);
  return (
    rect(0, 0, w, h, "#140d1d") +
    people
      .map((person, i) => {
        const [column, row] = [i % 3, Math.floor(i / 3)];
        // Half the surplus goes on each side, so the box's view stays in the middle of the cell.
        const x = (w - cell.w) * ACROSS[column] + (cell.w - pitch) / 2;
        // This is the tall box's top, while the eyes are measured from a square one. With h 1792
        // the middle row starts at 846 and the eyes are at 1047, close to the tall box's middle.
        const y = (h - cell.h) * DOWN[row];
        // Square and tall boxes show slightly different heights of a cell. The face is in the middle of both.
        const eyes = (h - cell.w) * DOWN[row] + cell.w * 0.47;
        // The person's own settings come after the rim colour, so an entry can replace it.
        return inside(
          `M${x} ${y - 3}h${pitch}v${cell.h + 6}h${-pitch}Z`,
          behind(i, x, y - 3, pitch, cell.h + 6),
          bust(x + pitch / 2, eyes, cell.w / 470, { rim: "#e6d0ff", ...person }),
        );
      })
      .join("")
  );
}
