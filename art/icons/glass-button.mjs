import { drawingOf } from "./drawings.mjs";
import { litSquare } from "./light.mjs";
import { lavender } from "./logo.mjs";

/** The fill of glass buttons. A picture with such buttons needs it in its `defs`. */
export const buttonGlass = `
  <radialGradient id="button" cx=".4" cy=".25" r=".85">
    <stop offset="0" stop-color="#4f2d73"/>
    <stop offset="1" stop-color="#22142f"/>
  </radialGradient>`;

/** A round glass button with a drawing on it; x and y are its centre. */
export async function glassButton({ x, y, size, picture }) {
  const icon = size * 0.62;
  const place = `x="${x - icon / 2}" y="${y - icon / 2}" width="${icon}" height="${icon}"`;
  const drawing = await litSquare(drawingOf(picture));
  return `<circle cx="${x}" cy="${y}" r="${size / 2}" fill="url(#button)" stroke="${lavender.middle}" stroke-width="2.5"/>
    ${drawing.replace("<svg", `<svg ${place}`)}`;
}
