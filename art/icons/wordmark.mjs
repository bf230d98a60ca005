/*
 * Turns text into SVG paths, so that the pictures need no installed font. Both typefaces are read
 * once, when the module loads, and are shared by `wordmark` and `lettering`.
 */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import opentype from "opentype.js";
import { lavender } from "./logo.mjs";

/**
 * Must come before the typefaces, because `typeface` uses it while the module loads.
 */
const { resolve } = createRequire(import.meta.url);
const capitals = typeface("@fontsource/cinzel-decorative/files/cinzel-decorative-latin-700-normal.woff");
const smallCapitals = typeface("@fontsource/cinzel/files/cinzel-latin-600-normal.woff");

const size = 200;
const spacing = 7;

/** The product's name: swash capitals, small capitals between them. */
export function wordmark() {
  const letters = [];
  let x = 40;
  for (const letter of "ZeduzuruRizi") {
    // A character without a lower case, such as a digit, would count as a capital.
    const font = letter === letter.toUpperCase() ? capitals : smallCapitals;
    letters.push(font.getPath(letter, x, 190, size).toPathData(1));
    x += font.getAdvanceWidth(letter, size) + spacing;
  }
  // `x` already includes the spacing of 7 after the last letter, so 33 more gives 40, the same
  // margin as on the left.
  const width = Math.ceil(x + 33);
  const name = `<path d="${letters.join("")}"/>`;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} 272">
      <defs>
        <linearGradient id="letters" x1="0" y1="40" x2="0" y2="236" gradientUnits="userSpaceOnUse">
          <stop offset="0" stop-color="${lavender.light}"/>
          <stop offset=".45" stop-color="${lavender.bright}"/>
          <stop offset="1" stop-color="${lavender.middle}"/>
        </linearGradient>
        <filter id="halo" x="0" y="0" width="${width}" height="272" filterUnits="userSpaceOnUse">
          <feGaussianBlur stdDeviation="12"/>
        </filter>
      </defs>
      <g fill="${lavender.glow}" opacity=".5" filter="url(#halo)">${name}</g>
      <g fill="url(#letters)">${name}</g>
    </svg>`;
}

/** A small label as a shape, centred on x. */
export function lettering(text, x, y, fontSize) {
  const left = x - smallCapitals.getAdvanceWidth(text, fontSize) / 2;
  return smallCapitals.getPath(text, left, y, fontSize).toPathData(1);
}

function typeface(file) {
  const { buffer, byteOffset, byteLength } = readFileSync(resolve(file));
  // A Node buffer can be a window on a larger shared block of memory. The slice hands the parser
  // this file's bytes alone.
  return opentype.parse(buffer.slice(byteOffset, byteOffset + byteLength));
}
