// Castle, lake and forest by moonlight: the backgrounds that members see most.
import { at, glow, line, mist, path, rect, reflected, times } from "../kit/draw.js";
import { lantern } from "../kit/lamps.js";
import { flakes, glitter, moon, NIGHT, pine, pines, ridge, sky, stars, tree } from "../kit/nature.js";
import { figure } from "../kit/people.js";
import { archShape, castle, GREAT_CASTLE } from "../kit/places.js";

/**
 * Builds the far scene as one string of SVG markup, from the sky forward to the castle. The order
 * is the depth, since later shapes cover earlier ones. The castle stands 56 * scale above `base`,
 * two units lower than the rock's flat top at -58, so no gap shows under the walls: with base 510
 * and scale 1 that is 454 against 452. `seed` changes the stars alone; hills and mist keep fixed
 * seeds.
 */
const castleLake = (w, h, { x, base, scale, moonAt, size, seed = 6 }) =>
  sky(w, h, NIGHT) +
  stars(w, h * 0.6, 260, seed) +
  moon(...moonAt, size) +
  mist({ y: h * 0.12, w, h: h * 0.5, color: "#d6b6f2", strength: 0.5, seed: 5 }) +
  ridge({ w, h, y: base + 10, rise: h * 0.34, seed: 21, rough: 0.56, paint: ["#6f5299", "#a583bf"] }) +
  mist({ y: base - h * 0.2, w, h: h * 0.3, color: "#dfc6f2", strength: 0.5, seed: 9 }) +
  ridge({ w, h, y: base + 20, rise: h * 0.18, seed: 14, rough: 0.55, paint: ["#4a3370", "#7458a0"] }) +
  at(
    x,
    base,
    scale,
    path(
      "M-420 46L-330 22L-296 4L-262 -2L-232 -26L-196 -34L-178 -58H196L214 -40L246 -34L268 -12L312 -4L342 16L430 46Z",
      ["#3a2759", "#1f1335"],
    ),
    path(
      "M-178 -58L-150 -20L-186 8L-120 -8L-96 46H-420L-330 22L-296 4L-262 -2L-232 -26L-196 -34Z",
      "#5a4387",
      'opacity=".35"',
    ),
  ) +
  castle(x, base - 56 * scale, scale, GREAT_CASTLE, { paint: ["#3d2a60", "#251840"], roof: ["#5a4387", "#2d1e4b"] });

export function moonlitCastle(w, h) {
  const water = h * 0.72;
  // Kept in a variable because the same markup is used twice, as the land itself and as the source
  // of its reflection, so the two can't drift apart.
  const land = castleLake(w, h, {
    x: w * 0.62,
    base: water - 8,
    scale: h / 720,
    moonAt: [w * 0.43, h * 0.23],
    size: h * 0.062,
  });
  // The veil over the water deepens from 0.05 to 0.85 opacity towards the viewer. The glitter
  // repeats the moon's 0.43 of the width, so moving the moon means changing both. The pines stop
  // at 0.27 and start again at 0.86, which leaves the castle at 0.62 in the open.
  return (
    land +
    reflected(water, w, h - water, land, { strength: 0.7, ripple: 20 }) +
    rect(0, water, w, h - water, [
      [0, "#1a0f2c", 0.05],
      [1, "#120a1e", 0.85],
    ]) +
    glitter(w * 0.43, water + 4, h - water, w * 0.1, "#efe2ff") +
    mist({ y: water - 50, w, h: 110, color: "#cfb2ee", strength: 0.45, seed: 2 }) +
    pines({ w, y: h * 1.02, rise: h * 0.1, seed: 5, count: 13, tall: h * 0.34, paint: "#0e0718", to: w * 0.27 }) +
    pines({ w, y: h * 1.03, rise: h * 0.08, seed: 8, count: 8, tall: h * 0.26, paint: "#0e0718", from: w * 0.86 })
  );
}

/** The moon is behind the tallest tower, because in a dimmed picture its disc would look like a button. */
export function castleHeader(w, h) {
  // No reflection here: a solid strip from 0.93 of the height covers the rock's foot. The seven
  // small double arcs are staggered by remainders, so i = 5 lands 148 right and 17 down from the
  // first. Those steps are fixed units and don't grow with the picture.
  return (
    castleLake(w, h, {
      x: w * 0.68,
      base: h * 0.86,
      scale: h / 470,
      moonAt: [w * 0.68, h * 0.34],
      size: h * 0.045,
      seed: 12,
    }) +
    mist({ y: h * 0.68, w, h: h * 0.36, color: "#c9aaea", strength: 0.6, seed: 4 }) +
    rect(0, h * 0.93, w, h * 0.07, ["#2a1a42", "#150c22"]) +
    pines({ w, y: h * 1.04, rise: h * 0.12, seed: 11, count: 44, tall: h * 0.3, paint: "#150c22" }) +
    times(7, (i) =>
      line(`M${w * 0.4 + i * 26 + (i % 3) * 9} ${h * 0.22 + (i % 4) * 17}q5 -6 9 0q4 -6 9 0`, "#1d1230", 2),
    )
  );
}

/** A terrace above the lake, with a quiet middle for the text. */
export function chatBackground(w, h) {
  const water = h * 0.62;
  // Scaled by width, unlike the two scenes above, so castle and moon keep their share of a tall,
  // narrow picture.
  const land = castleLake(w, h, {
    x: w * 0.5,
    base: water - 4,
    scale: w / 1150,
    moonAt: [w * 0.5, h * 0.2],
    size: w * 0.075,
    seed: 4,
  });
  // Top of the balustrade; posts, rails, pillars, lanterns and floor are all measured from it, so
  // the terrace moves as one.
  const rail = h * 0.83;
  // A post runs from rail + 14 to rail + 130. Both ends are meant to be covered, so the two rails
  // must be painted after the posts.
  const post = (x) =>
    path(`M${x - 9} ${rail + 130}q-13 -34 0 -62q9 -20 3 -54h12q-6 34 3 54q13 28 0 62Z`, ["#4d3873", "#221637"]);
  // The 24 posts stand 46 apart, with centres from 22 to 1080 whatever the width. Each pillar's
  // cap overlaps its shaft by 6 units to hide the joint. The join("") matters, because adding the
  // bare array to a string would put a comma between the pillars.
  return (
    land +
    reflected(water, w, h - water, land, { strength: 0.7, ripple: 26, grain: "0.004 0.06" }) +
    rect(0, water, w, h - water, [
      [0, "#1a0f2c", 0.1],
      [1, "#120a1e", 0.75],
    ]) +
    glitter(w / 2, water + 6, h * 0.2, w * 0.2, "#efe2ff") +
    mist({ y: water - 70, w, h: 150, color: "#cdb0ee", strength: 0.5, seed: 2 }) +
    rect(0, rail + 126, w, h, ["#3a2859", "#150c22"]) +
    times(24, (i) => post(22 + i * 46)) +
    rect(0, rail, w, 22, ["#8468b0", "#3d2a5e"]) +
    rect(0, rail + 120, w, 16, ["#5f4689", "#2a1b45"]) +
    [0.1, 0.9]
      .map(
        (x) =>
          rect(w * x - 44, rail - 40, 88, h, ["#4d3873", "#1a1029"]) +
          rect(w * x - 56, rail - 54, 112, 20, ["#9478c0", "#46316b"]) +
          lantern(w * x, rail - 96, 62, { light: "#ffc693", strength: 0.5 }),
      )
      .join("") +
    tree(-30, h * 0.86, h * 0.5, "#140b20", {
      seed: 12,
      lean: 0.2,
      leaves: ["#6a4d98", "#3d2861", "#8d6cb8", "#2c1b47"],
      spread: 0.46,
      depth: 8,
    }) +
    flakes(w, h, 60, { color: "#e7d2ff", size: 2, opacity: 0.5, seed: 3 })
  );
}

export function defaultScene(w, h) {
  // `s` sizes a whole lamp from its foot at (x, y): at 1.3 the pole is 156 high and the lantern
  // hangs 18.2 to the right.
  const lamp = (x, y, s) =>
    line(`M${x} ${y}V${y - 120 * s}q0 -16 ${14 * s} -16`, "#150c22", 4 * s) +
    lantern(x + 14 * s, y - 112 * s, 22 * s, { light: "#ffc48f", strength: 0.75 }) +
    glow(x + 10 * s, y + 4 * s, 90 * s, "#ffb67c", 0.3, 0.25);
  // Lamps grow as their feet come lower, 0.62, 0.8, then 1.3, which gives the path its depth. The
  // path itself widens from 0.02 to 0.42 of the width. The gate is two arches in one path, and the
  // even-odd rule turns the smaller into a hole; as two separate paths it would be a solid block.
  return (
    sky(w, h, NIGHT) +
    stars(w, h * 0.5, 160, 5) +
    moon(w * 0.5, h * 0.28, h * 0.1) +
    mist({ y: h * 0.2, w, h: h * 0.5, color: "#dabdf4", strength: 0.55, seed: 6 }) +
    ridge({ w, h, y: h * 0.66, rise: h * 0.2, seed: 17, paint: ["#7c5ea6", "#a887c4"] }) +
    pines({ w, y: h * 0.74, rise: h * 0.08, seed: 4, count: 40, tall: h * 0.3, paint: "#5b4187" }) +
    mist({ y: h * 0.5, w, h: h * 0.34, color: "#dcc4f4", strength: 0.65, seed: 3 }) +
    pines({ w, y: h * 0.8, rise: h * 0.05, seed: 14, count: 24, tall: h * 0.46, paint: "#38255a" }) +
    rect(0, h * 0.79, w, h, ["#4b3573", "#150c22"]) +
    path(
      `M${w * 0.492} ${h * 0.79}H${w * 0.512}C${w * 0.56} ${h * 0.86} ${w * 0.5} ${h * 0.9} ${w * 0.72} ${h}H${w * 0.3}C${w * 0.44} ${h * 0.92} ${w * 0.47} ${h * 0.86} ${w * 0.492} ${h * 0.79}Z`,
      ["#cdb2ea", "#5d4488"],
    ) +
    path(
      `${archShape(w * 0.502, h * 0.8, 84, 148, 0.5)}${archShape(w * 0.502, h * 0.8, 58, 122, 0.5)}`,
      "#241639",
      'fill-rule="evenodd"',
    ) +
    glow(w * 0.502, h * 0.7, 130, "#e9d6ff", 0.7) +
    lamp(w * 0.4, h * 0.85, 0.62) +
    lamp(w * 0.57, h * 0.88, 0.8) +
    lamp(w * 0.25, h * 0.96, 1.3) +
    figure(w * 0.505, h * 0.93, h * 0.17, "cloak", "#170d26", { rim: "#cfb0f5" }) +
    pine(w * 0.05, h * 1.05, h * 0.98, "#0d0717", 3) +
    pine(w * 0.16, h * 1.08, h * 0.72, "#0d0717", 5) +
    pine(w * 0.93, h * 1.06, h * 0.94, "#0d0717", 7) +
    pine(w * 0.82, h * 1.1, h * 0.7, "#0d0717", 9) +
    flakes(w, h, 40, { color: "#ffdcae", size: 1.8, seed: 8 })
  );
}
