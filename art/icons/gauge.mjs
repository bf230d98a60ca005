/*
 * Builds one SVG string, once, when the module loads. `crystals` places and turns a bunch of
 * shapes from `crystal` at either end, and the tube is painted after them so that it hides their
 * roots. The blurred copy behind uses plain rounded shapes instead of the crystals, so it has to
 * be moved by hand when they move.
 */
import { lavender } from "./logo.mjs";

/**
 * The progress bar of long tasks, 960 by 160: a glass tube between crystals. The page puts its own bar over the inside
 * of the tube: from 14 % to 86 % of the width and from 39 % to 61 % of the height.
 */
export const gauge = `
  <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 960 160">
    <defs>
      <linearGradient id="tube" x1="0" y1="48" x2="0" y2="112" gradientUnits="userSpaceOnUse">
        <stop offset="0" stop-color="${lavender.light}"/>
        <stop offset=".3" stop-color="${lavender.middle}"/>
        <stop offset="1" stop-color="${lavender.deep}"/>
      </linearGradient>
      <linearGradient id="inside" x1="0" y1="60" x2="0" y2="100" gradientUnits="userSpaceOnUse">
        <stop offset="0" stop-color="#120a1b"/>
        <stop offset="1" stop-color="#2c1743"/>
      </linearGradient>
      <filter id="halo" x="0" y="0" width="960" height="160" filterUnits="userSpaceOnUse">
        <feGaussianBlur stdDeviation="9"/>
      </filter>
    </defs>
    <g fill="${lavender.glow}" opacity=".45" filter="url(#halo)">
      <rect x="104" y="48" width="752" height="64" rx="32"/>
      <circle cx="78" cy="80" r="50"/>
      <circle cx="882" cy="80" r="44"/>
    </g>
    ${crystals(118, [
      [-146, 30, 74],
      [-34, 30, 74],
      [-118, 34, 92],
      [-62, 34, 92],
      [-90, 44, 110],
    ])}
    ${crystals(842, [
      [146, 26, 62],
      [34, 26, 62],
      [118, 30, 78],
      [62, 30, 78],
      [90, 38, 98],
    ])}
    <rect x="108" y="52" width="744" height="56" rx="28" fill="url(#inside)" stroke="url(#tube)" stroke-width="7"/>
    <path d="M140 64H820" stroke="#fff" stroke-opacity=".22" stroke-width="4" stroke-linecap="round"/>
  </svg>`;

/** Crystals that grow from one point, each with its angle, width and length. */
function crystals(x, list) {
  // An angle of 0 points up and -90 points left. Later entries cover earlier ones, so the longest
  // crystal stands last, in front of its neighbours. On the left its tip reaches x = 118 - 110 =
  // 8, still inside the picture.
  return list
    .map(([angle, width, length]) => `<g transform="translate(${x} 80) rotate(${angle})">${crystal(width, length)}</g>`)
    .join("");
}

/**
 * Drawn upright, with the middle of its base at 0 0 and its tip at `-length`, because the rotation
 * turns it about that base. For 44 by 110, the sides are at ±22, the shoulders at -72.6 and the
 * crest at -61.6. The ridge lies left of the middle, at -6.3, which makes the pale left side
 * narrower than the dark right one.
 */
function crystal(width, length) {
  const side = width / 2;
  const ridge = -width / 7;
  const shoulder = -length * 0.66;
  const crest = -length * 0.56;
  const face = (fill, ...corners) => `<path d="M${corners.join("L")}z" fill="${fill}"/>`;
  return `<g stroke="${lavender.light}" stroke-opacity=".55" stroke-width="1.5" stroke-linejoin="round">
    ${face(lavender.middle, `${-side} 0`, `${-side} ${shoulder}`, `${ridge} ${crest}`, `${ridge} 0`)}
    ${face(lavender.deep, `${ridge} 0`, `${ridge} ${crest}`, `${side} ${shoulder}`, `${side} 0`)}
    ${face(lavender.light, `${-side} ${shoulder}`, `0 ${-length}`, `${ridge} ${crest}`)}
    ${face(lavender.bright, `${ridge} ${crest}`, `0 ${-length}`, `${side} ${shoulder}`)}
  </g>`;
}
