// The basic parts of every picture: shapes, colours and light. Each function returns SVG text.

let serial = 0;
/**
 * One counter serves gradients, filters, clips and masks, so ids made here cannot clash within a
 * picture. It runs on between pictures, so drawing the same thing twice in one run gives the same
 * image but different text.
 */
const newId = () => `p${++serial}`;

/** Repeatable random numbers, so that a picture looks the same each time it is drawn. */
export function chance(seed) {
  // The multiplication sends neighbouring seeds far apart, and `>>> 0` keeps the lower 32 bits:
  // seed 1 gives 2654435761, seed 2 gives 1013904226.
  let state = (seed * 2654435761) >>> 0;
  const next = () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let t = state;
    // `Math.imul` keeps the exact low 32 bits of the product, where `*` would round large results
    // and change the sequence.
    t = Math.imul(t ^ (t >>> 15), t | 1);
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61);
    // `>>> 0` makes the number unsigned before the division by 2 to the power 32, so the result is
    // at least 0 and below 1. `pick` relies on this to stay inside its list.
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
  // The three functions advance the same state. What a call returns depends on how many came
  // before it, so adding or reordering calls changes the rest of the picture.
  return {
    next,
    between: (low, high) => low + next() * (high - low),
    pick: (list) => list[Math.floor(next() * list.length)],
  };
}

export const times = (count, draw) => Array.from({ length: count }, (_, i) => draw(i)).join("");

/**
 * A stop is a plain colour, spaced evenly, or a list of offset, colour and opacity. Three plain
 * colours land at 0, 0.5 and 1. A list of plain colours needs at least two, as one would give 0 /
 * 0. `glow` can leave out `i` and `all` because its stops carry their own offsets.
 */
const stopText = (stop, i, all) => {
  const [at, color, opacity = 1] = Array.isArray(stop) ? stop : [i / (all.length - 1), stop];
  return `<stop offset="${at}" stop-color="${color}" stop-opacity="${opacity}"/>`;
};

/** A paint is a colour, or a list of colours from top to bottom (or along `across`). */
function paintOf(paint, across = false) {
  if (!Array.isArray(paint)) return { defs: "", fill: paint };
  const id = newId();
  const line = across ? 'x1="0" y1="0" x2="1" y2="0"' : 'x1="0" y1="0" x2="0" y2="1"';
  return {
    defs: `<defs><linearGradient id="${id}" ${line}>${paint.map(stopText).join("")}</linearGradient></defs>`,
    fill: `url(#${id})`,
  };
}

/**
 * `more` is raw attribute text placed after the fill, so it must not contain a second `fill`. It
 * also acts as a switch: the words `data-across` in it turn a gradient sideways.
 */
function shape(tag, attributes, paint, more = "") {
  const { defs, fill } = paintOf(paint, more.includes("data-across"));
  return `${defs}<${tag} ${attributes} fill="${fill}" ${more}/>`;
}

export const path = (d, paint, more) => shape("path", `d="${d}"`, paint, more);
export const rect = (x, y, w, h, paint, more) =>
  shape("rect", `x="${x}" y="${y}" width="${w}" height="${h}"`, paint, more);
export const circle = (x, y, r, paint, more) => shape("circle", `cx="${x}" cy="${y}" r="${r}"`, paint, more);
export const oval = (x, y, rx, ry, paint, more) =>
  shape("ellipse", `cx="${x}" cy="${y}" rx="${rx}" ry="${ry}"`, paint, more);
/**
 * Unlike the shapes above, this takes one colour and no list, because `color` goes straight into
 * the stroke. The round ends reach half the width past the end points.
 */
export const line = (d, color, width, more = "") =>
  `<path d="${d}" fill="none" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round" ${more}/>`;

export const group = (transform, ...parts) => `<g transform="${transform}">${parts.join("")}</g>`;
/**
 * Parts are scaled first and moved afterwards: with at(100, 50, 2), the point (10, 10) lands at
 * (120, 70).
 */
export const at = (x, y, scale, ...parts) => group(`translate(${x} ${y}) scale(${scale})`, ...parts);
/**
 * Flips about the vertical line at `x`: with x = 100, a point at 130 moves to 70.
 */
export const mirrored = (x, ...parts) => group(`translate(${2 * x} 0) scale(-1 1)`, ...parts);
export const faded = (opacity, ...parts) => `<g opacity="${opacity}">${parts.join("")}</g>`;

/**
 * The filter area goes half the size of the parts beyond them on each side. A blur that is large
 * for a small shape is cut off at that border.
 */
export function blurred(amount, ...parts) {
  const id = newId();
  return `<defs><filter id="${id}" x="-50%" y="-50%" width="200%" height="200%"><feGaussianBlur stdDeviation="${amount}"/></filter></defs><g filter="url(#${id})">${parts.join("")}</g>`;
}

/** Shows the parts only inside the outline `d`. */
export function inside(d, ...parts) {
  const id = newId();
  return `<defs><clipPath id="${id}"><path d="${d}"/></clipPath></defs><g clip-path="url(#${id})">${parts.join("")}</g>`;
}

/** Light that fades out from a point; `squash` below 1 flattens it. */
export function glow(x, y, r, color, strength = 0.6, squash = 1) {
  const id = newId();
  // The steep first steps give a bright core and a long faint edge. `strength` scales them all:
  // 0.5 turns the opacities into 0.5, 0.31, 0.13, 0.035 and 0.
  const stops = [
    [0, 1],
    [0.18, 0.62],
    [0.42, 0.26],
    [0.7, 0.07],
    [1, 0],
  ].map(([offset, part]) => stopText([offset, color, part * strength]));
  return `<defs><radialGradient id="${id}">${stops.join("")}</radialGradient></defs><ellipse cx="${x}" cy="${y}" rx="${r}" ry="${r * squash}" fill="url(#${id})" style="mix-blend-mode:screen"/>`;
}

/** A shaft of light: from a slit of width `from` at the top to `to` at the foot. */
export function beam(x, y, length, from, to, color, strength = 0.4, lean = 0) {
  // `lean` shifts the foot and leaves the top in place. With x = 100, from = 20, to = 60 and lean
  // = 10, the top spans 90 to 110 and the foot 80 to 140.
  const d = `M${x - from / 2} ${y}L${x + from / 2} ${y}L${x + lean + to / 2} ${y + length}L${x + lean - to / 2} ${y + length}Z`;
  return blurred(
    Math.max(2, to / 22),
    path(
      d,
      [
        [0, color, 0],
        [0.2, color, strength],
        [1, color, 0],
      ],
      'style="mix-blend-mode:screen"',
    ),
  );
}

/** Drifting fog or cloud made of noise, thickest in the middle of its band. */
export function mist({ x = 0, y, w, h, color, strength = 0.5, seed = 1, grain = [0.004, 0.014] }) {
  const [fog, veil, fade] = [newId(), newId(), newId()];
  // Needs a colour written as #rrggbb, since it cuts out three pairs of hex digits: "#ff8000"
  // gives 1, about 0.5 and 0. A short form or a colour name yields wrong numbers or NaN.
  const [r, g, b] = [1, 3, 5].map((i) => Number.parseInt(color.slice(i, i + 2), 16) / 255);
  // The matrix sets a flat colour and makes opacity from the noise: 2.6 times its red value minus
  // 0.85. Noise below about 0.33 is fully clear and above about 0.71 fully solid, which leaves
  // gaps between the clouds. The mask then fades the band towards its top and bottom.
  return `<defs>
    <filter id="${fog}" x="0" y="0" width="100%" height="100%" color-interpolation-filters="sRGB">
      <feTurbulence type="fractalNoise" baseFrequency="${grain.join(" ")}" numOctaves="4" seed="${seed}"/>
      <feColorMatrix values="0 0 0 0 ${r} 0 0 0 0 ${g} 0 0 0 0 ${b} 2.6 0 0 0 -0.85"/>
    </filter>
    <linearGradient id="${fade}" x1="0" y1="0" x2="0" y2="1"><stop offset="0" stop-color="#000"/><stop offset=".5" stop-color="#fff"/><stop offset="1" stop-color="#000"/></linearGradient>
    <mask id="${veil}" maskUnits="userSpaceOnUse" x="${x}" y="${y}" width="${w}" height="${h}"><rect x="${x}" y="${y}" width="${w}" height="${h}" fill="url(#${fade})"/></mask>
  </defs><g mask="url(#${veil})" opacity="${strength}"><rect x="${x}" y="${y}" width="${w}" height="${h}" filter="url(#${fog})"/></g>`;
}

/** Reflects what is above the line `y` in moving water below it. */
export function reflected(y, w, depth, scene, { strength = 0.55, ripple = 14, seed = 3, grain = "0.006 0.09" } = {}) {
  // The flip sends a height v to 2 * y - v, so with y = 300 a lamp at 250 appears at 350. The clip
  // sits outside the ripple filter, so shifted pixels cannot spill above the water line.
  const [id, clip] = [newId(), newId()];
  return `<defs>
    <filter id="${id}" x="0" y="0" width="100%" height="100%">
      <feTurbulence type="fractalNoise" baseFrequency="${grain}" numOctaves="2" seed="${seed}" result="n"/>
      <feDisplacementMap in="SourceGraphic" in2="n" scale="${ripple}" xChannelSelector="R" yChannelSelector="G"/>
      <feGaussianBlur stdDeviation="1.2 0.6"/>
    </filter>
    <clipPath id="${clip}"><rect x="0" y="${y}" width="${w}" height="${depth}"/></clipPath>
  </defs><g clip-path="url(#${clip})"><g opacity="${strength}" filter="url(#${id})"><g transform="translate(0 ${2 * y}) scale(1 -1)">${scene}</g></g></g>`;
}

/** Lights the edges that face the lamp. `dx` and `dy` point away from the lamp. */
export function rimLit(color, { dx = 5, dy = 3, soft = 2, strength = 0.9 } = {}, ...parts) {
  // The parts follow the options, so pass {} when the defaults will do; otherwise the first part
  // is taken as options. The filter moves the silhouette by `dx` and `dy` and cuts it out of the
  // original, which leaves a strip on the opposite side, the upper left by default. Blurring
  // spreads that strip beyond the shape, so it is cut to the silhouette once more before it is
  // blended in.
  const id = newId();
  return `<defs><filter id="${id}" x="-20%" y="-20%" width="140%" height="140%" color-interpolation-filters="sRGB">
    <feOffset in="SourceAlpha" dx="${dx}" dy="${dy}" result="moved"/>
    <feComposite in="SourceAlpha" in2="moved" operator="out"/>
    <feGaussianBlur stdDeviation="${soft}" result="edge"/>
    <feFlood flood-color="${color}" flood-opacity="${strength}"/>
    <feComposite in2="edge" operator="in"/>
    <feComposite in2="SourceAlpha" operator="in" result="rim"/>
    <feBlend in="rim" in2="SourceGraphic" mode="screen"/>
  </filter></defs><g filter="url(#${id})">${parts.join("")}</g>`;
}
