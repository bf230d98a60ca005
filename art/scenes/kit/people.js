// People seen from afar, as shapes against the light. Feet stand on (x, y); `h` is their height.
import { at, circle, line, mirrored, oval, path, rect, rimLit } from "./draw.js";

/**
 * People are drawn 100 units tall, with the soles at 0 and the top of the head at -100. `figure`
 * scales by h / 100, so new shapes must keep to this size.
 */
const HEAD =
  "M0 -100C4 -100 5.6 -97 5.3 -93.4C5 -90 3.4 -87.4 2.4 -86.8H-2.4C-3.4 -87.4 -5 -90 -5.3 -93.4C-5.6 -97 -4 -100 0 -100Z";
/**
 * Two halves of one outline. The second opens the path at the neck and runs down the right arm;
 * the first comes up the left arm and closes it. A body that uses them must supply the points from
 * the right side round to the left.
 */
const ARMS_DOWN = [
  "L-10.6 -62L-12 -47C-12.4 -45 -14.8 -45 -15 -47C-15.4 -58 -14.6 -68 -12.8 -77C-12 -82.6 -8 -83.6 -3 -85L-2.6 -88Z",
  "M2.6 -88L3 -85C8 -83.6 12 -82.6 12.8 -77C14.6 -68 15.4 -58 15 -47C14.8 -45 12.4 -45 12 -47L10.6 -62",
];
/**
 * The keys are the values that `figure` takes as `kind`. The cloak carries its own hood up to
 * -101, so it gets no separate head.
 */
const bodies = {
  coat: `${ARMS_DOWN[1]}L9.6 -50C10.6 -38 12.6 -28 13.4 -20L8.8 -18.6L7.8 -3.4C9.2 -1.4 9 0 7.4 0H2.8C2.2 -5 1.6 -12 0.8 -18H-1C-1.6 -12 -1.8 -5 -2.6 0H-7.4C-9.2 0 -9.2 -1.4 -7.8 -3.4L-8.8 -18.6L-13.4 -20C-12.6 -28 -10.6 -38 -9.6 -50${ARMS_DOWN[0]}`,
  worker: `${ARMS_DOWN[1]}L9.6 -47C10.4 -32 10.4 -16 10.4 -4C11.8 -1.6 11.4 0 9.6 0H4.6C3.4 -12 1.8 -28 0.2 -41C-1.4 -28 -3 -12 -4.2 0H-9.2C-11 0 -11.4 -1.6 -10 -4C-9.8 -16 -9.8 -32 -9.6 -47${ARMS_DOWN[0]}`,
  gown: "M-2.4 -88L-2.6 -85C-6 -83.8 -9.4 -83 -10.2 -78C-12 -70 -13.6 -62 -14.6 -53C-14.6 -51 -12.6 -50.6 -12 -52.4L-8.2 -68C-7 -65 -6.2 -62 -6.4 -59C-9 -46 -17 -24 -20 -2C-10 1.8 10 1.8 20 -2C17 -24 9 -46 6.4 -59C6.2 -62 7 -65 8.2 -68L12 -52.4C12.6 -50.6 14.6 -51 14.6 -53C13.6 -62 12 -70 10.2 -78C9.4 -83 6 -83.8 2.6 -85L2.4 -88Z",
  cloak:
    "M0 -101C6 -101 8 -95 7.4 -88C11.4 -84 13.6 -76 14.6 -56L20 -1C8 2 -8 2 -20 -1L-14.6 -56C-13.6 -76 -11.4 -84 -7.4 -88C-8 -95 -6 -101 0 -101Z",
  seated:
    "M2.6 -88L3 -85C8 -83.6 11.6 -82 12.4 -76C13.4 -68 13.6 -62 13 -56L24 -47C25.6 -45.6 24.4 -43.4 22.4 -44L12 -49L12.4 -42H21C25 -42 26.4 -40 26 -36L24.4 -3.4L28 -1.6C28.8 -0.6 28.4 0 27 0H19L18.4 -31H-9C-13 -31 -14 -34 -13.4 -39L-12 -60C-13.4 -68 -13.4 -74 -12.4 -78C-11 -83 -7 -84 -3 -85L-2.6 -88Z",
};
const folds = {
  coat: "M0 -50V-19M-8 -58Q0 -56 8 -58",
  gown: "M-6 -58Q0 -56 6 -58M-3.4 -52Q-7 -28 -8.6 -2M1 -52Q2 -28 2 -1M4.4 -52Q9 -28 12 -3",
  worker: "M-9.6 -48Q0 -46 9.6 -48",
};
/**
 * Each entry is called with the `hair` color, not the clothing color. The crown ignores it and
 * stays gold.
 */
const extras = {
  hat: (c) => oval(0, -97, 9.6, 1.9, c) + path("M-5.4 -97L-4.8 -103.6Q0 -105.4 4.8 -103.6L5.4 -97Z", c),
  bun: (c) => circle(0, -100.6, 3.1, c),
  hair: (c) =>
    path(
      "M0 -101C6 -101 6.8 -96 6.4 -90C6.8 -84 7.6 -79 6 -74C3 -72.6 -3 -72.6 -6 -74C-7.6 -79 -6.8 -84 -6.4 -90C-6.8 -96 -6 -101 0 -101Z",
      c,
    ),
  crown: () => path("M-4.8 -98V-104L-2.4 -101L0 -105.4L2.4 -101L4.8 -104V-98Z", "#e8c27a"),
  umbrella: (c) =>
    path(
      "M-22 -106C-19 -120 -8 -125 2 -125C13 -125 23 -119 25 -106C20 -109 17 -109 13 -106C9 -109 -6 -109 -9 -106C-13 -109 -18 -109 -22 -106Z",
      c,
    ) + rect(13, -118, 1.2, 70, c),
  cap: (c) => path("M-5.8 -95.4C-6.2 -102 6.2 -102 5.8 -95.4L9 -94.4H-5.8Z", c),
};

/**
 * `hair` paints the head and what is worn on it; without it the whole person is one dark shape.
 * `rim` lights the edge that looks towards the light: on the left, or on the right with `from` "right".
 */
export function figure(x, y, h, kind, color, { wear = [], rim, from = "left", flip = false, hair = color } = {}) {
  // Folds are drawn above a height of 90 and for kinds that have an entry in `folds`, so small,
  // cloaked and seated people stay plain. Worn things come last in order to cover the head.
  const body = at(
    x,
    y,
    h / 100,
    kind === "cloak" ? "" : path(HEAD, hair),
    path(bodies[kind], color),
    folds[kind] && h > 90 ? line(folds[kind], "#0d0716", 0.7, 'opacity=".3"') : "",
    ...wear.map((w) => extras[w](hair)),
  );
  const away = (from === "left" ? 1 : -1) * h * 0.007;
  const lit = rim ? rimLit(rim, { dx: away, dy: h * 0.004, soft: h * 0.007, strength: 0.62 }, body) : body;
  // Mirroring comes after the rim light, so it turns the light too: a flipped person with `from`
  // "left" ends up lit on the right.
  return flip ? mirrored(x, lit) : lit;
}

/**
 * Faces right unless flipped. At size 100 it stands 92 high to the ear and is 152 long, tail
 * included. `eye` is a color, and without it no eye is drawn.
 */
export function wolf(x, y, size, color, { eye, flip = false } = {}) {
  const body = at(
    x,
    y,
    size / 100,
    path(
      "M-46 0L-42 -30C-50 -38 -50 -50 -44 -56C-60 -50 -72 -34 -74 -14C-66 -24 -58 -32 -48 -44C-30 -60 6 -56 20 -64C24 -74 30 -82 36 -92L42 -82L50 -92L53 -78C62 -74 72 -68 78 -64C78 -58 70 -55 60 -55C54 -52 50 -46 46 -40L44 0H35L32 -30L26 -34L24 0H15L13 -30C0 -26 -16 -26 -26 -28L-30 0H-38L-37 -22L-40 0Z",
      color,
    ),
    eye ? circle(56, -71, 2, eye) : "",
  );
  return flip ? mirrored(x, body) : body;
}
