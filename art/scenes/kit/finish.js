// From SVG text to a finished file: bloom, vignette, a little grain.
import sharp from "sharp";
import { chance } from "./draw.js";

const frame = (w, h, art) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${w} ${h}" width="${w}" height="${h}">${art}</svg>`;

const vignette = (w, h, strength) =>
  Buffer.from(
    frame(
      w,
      h,
      `<defs><radialGradient id="v" cx=".5" cy=".46" r=".78"><stop offset=".45" stop-color="#0a0512" stop-opacity="0"/><stop offset="1" stop-color="#0a0512" stop-opacity="${strength}"/></radialGradient></defs><rect width="${w}" height="${h}" fill="url(#v)"/>`,
    ),
  );

/** The same grain each time, so that an unchanged picture gives an unchanged file. */
function noise(w, h, strength) {
  const dice = chance(1);
  const grey = Uint8Array.from(
    { length: w * h },
    () => 128 + (dice.next() + dice.next() + dice.next() - 1.5) * 2 * strength,
  );
  return sharp(grey, { raw: { width: w, height: h, channels: 1 } })
    .png()
    .toBuffer();
}

/** Draws `art` (SVG text for a canvas of w by h) to pixels. */
export async function render(art, w, h, { bloom = 0.4, dark = 0.5, grain = 5 } = {}) {
  const flat = await sharp(Buffer.from(frame(w, h, art)))
    .resize(w, h)
    .flatten({ background: "#140d1d" })
    .removeAlpha()
    .png()
    .toBuffer();
  // A picture in daylight needs less of both: bloom would make it pale, and dark corners look dirty.
  const { channels } = await sharp(flat).stats();
  const night = Math.min(1, Math.max(0.25, 1.5 - channels.reduce((sum, { mean }) => sum + mean, 0) / 255));
  // Only bright parts should glow, so the copy is darkened before it is blurred.
  const spill = await sharp(flat)
    .linear(1.5 * bloom * night, -70 * bloom * night)
    .blur(w / 60)
    .png()
    .toBuffer();
  const layers = [{ input: spill, blend: "screen" }, { input: vignette(w, h, dark * night) }];
  if (grain) layers.push({ input: await noise(w, h, grain), blend: "soft-light" });
  return sharp(flat).composite(layers).png().toBuffer();
}

/** The best quality that fits into `limit` bytes, scaled to `width` if there is one. */
export async function toWebp(pixels, { quality = 82, limit = 60_000, width = null } = {}) {
  const bytes = await sharp(pixels).resize(width).webp({ quality, effort: 6, smartSubsample: true }).toBuffer();
  return bytes.length > limit && quality > 40 ? toWebp(pixels, { quality: quality - 7, limit, width }) : bytes;
}

/** A PNG with few colours. With all of them it would be ten times as large. */
export const toPng = (pixels, { colors = 64, dither = 0.3 } = {}) =>
  sharp(pixels).png({ palette: true, colors, dither, effort: 10, compressionLevel: 9 }).toBuffer();

/** An SVG file with its numbers cut to one decimal. */
export const toSvg = (art, w, h) =>
  Buffer.from(
    frame(w, h, art).replace(/-?\d+\.\d{2,}/g, (n) =>
      String(Math.round(n * (Math.abs(n) < 2 ? 100 : 10)) / (Math.abs(n) < 2 ? 100 : 10)),
    ),
  );
