// People seen from afar, as shapes against the light. Feet stand on (x, y); `h` is their height.
import { at, circle, mirrored, oval, path, rect, rimLit } from "./draw.js";

const HEAD = "M0 -100C5.6 -100 8 -95.4 7.6 -90.6C7.2 -86.4 4.4 -83.2 3.4 -82.6V-79H-3.4V-82.6C-4.4 -83.2 -7.2 -86.4 -7.6 -90.6C-8 -95.4 -5.6 -100 0 -100Z";
const shapes = {
  coat: `${HEAD}M-3.4 -80C-9 -78 -14 -77 -15.4 -71L-18 -40L-14.5 -39L-13 -56L-16 -17H-9.5L-8 0H-1.6L0 -17L2.4 0H8.8L9.5 -17H16L13 -56L14.5 -39L18 -40L15.4 -71C14 -77 9 -78 3.4 -80Z`,
  cloak: `M0 -101C8 -101 10.5 -93 9.6 -85C15 -80 18 -70 19 -50L25 -1C10 2 -10 2 -25 -1L-19 -50C-18 -70 -15 -80 -9.6 -85C-10.5 -93 -8 -101 0 -101Z`,
  gown: `${HEAD}M-3.4 -80C-8 -78.6 -11.4 -78 -12 -73L-15.6 -46L-13 -45L-8.4 -62L-7.4 -55C-15 -38 -23 -16 -26 -1C-10 2.4 10 2.4 26 -1C23 -16 15 -38 7.4 -55L8.4 -62L13 -45L15.6 -46L12 -73C11.4 -78 8 -78.6 3.4 -80Z`,
  worker: `${HEAD}M-3.4 -80C-10 -78 -15 -77 -16 -70L-19.4 -42L-15 -41L-11.6 -60L-11 -40L-10.6 0H-3L0 -36L3 0H10.6L11 -40L11.6 -60L15 -41L19.4 -42L16 -70C15 -77 10 -78 3.4 -80Z`,
  seated: `${HEAD}M-3.4 -80C-10 -78 -14 -76 -14.6 -69L-13 -42L-12 -33H14L15 0H22L22.6 -36C22 -42 18 -43 11.6 -43L13 -62L14.6 -69C14 -76 10 -78 3.4 -80Z`,
};
const extras = {
  hat: (c) => oval(0, -95.6, 14, 2.6, c) + path("M-7.8 -96L-6.8 -105Q0 -108 6.8 -105L7.8 -96Z", c),
  bun: (c) => circle(0, -101.5, 4.2, c) + path("M-8 -90C-9 -100 -4 -102 0 -102C4 -102 9 -100 8 -90C6 -96 -6 -96 -8 -90Z", c),
  hair: (c) => path("M0 -102C9 -102 10 -94 9.4 -88C9.8 -80 11 -76 9 -71C5 -74 -5 -74 -9 -71C-11 -76 -9.8 -80 -9.4 -88C-10 -94 -9 -102 0 -102Z", c),
  horns: (c) => path("M-5 -98C-12 -100 -14 -108 -10 -114C-10 -107 -6 -103 -2 -101ZM5 -98C12 -100 14 -108 10 -114C10 -107 6 -103 2 -101Z", c),
  crown: () => path("M-7 -98V-106L-3.5 -102L0 -108L3.5 -102L7 -106V-98Z", "#e8c27a"),
  umbrella: (c) => path("M-30 -112C-26 -130 -10 -137 2 -137C16 -137 30 -128 33 -112C26 -116 22 -116 17 -112C12 -116 -8 -116 -13 -112C-18 -116 -24 -116 -30 -112Z", c) + rect(15, -137, 1.6, 82, c),
  cap: (c) => path("M-8.4 -93.6C-9 -103 9 -103 8.4 -93.6L13 -92H-8.4Z", c),
};

/** `rim` lights the edge that looks towards the light: on the left, or on the right with `from` "right". */
export function figure(x, y, h, kind, color, { wear = [], rim, from = "left", flip = false } = {}) {
  const body = at(x, y, h / 100, path(shapes[kind], color), ...wear.map((w) => extras[w](color)));
  const away = (from === "left" ? 1 : -1) * h * 0.008;
  const lit = rim ? rimLit(rim, { dx: away, dy: h * 0.004, soft: h * 0.003, strength: 0.75 }, body) : body;
  return flip ? mirrored(x, lit) : lit;
}

/** Far-off people at a feast: heads and shoulders in a row. */
export const guests = (spots, color) => spots.map(([x, y, s]) => at(x, y, s, circle(0, -26, 9, color), path("M-20 10C-20 -10 -12 -15 0 -16C12 -15 20 -10 20 10Z", color))).join("");

export function wolf(x, y, size, color, { eye, flip = false } = {}) {
  const body = at(x, y, size / 100, path("M-46 0L-42 -30C-50 -38 -50 -50 -44 -56C-60 -50 -72 -34 -74 -14C-66 -24 -58 -32 -48 -44C-30 -60 6 -56 20 -64C24 -74 30 -82 36 -92L42 -82L50 -92L53 -78C62 -74 72 -68 78 -64C78 -58 70 -55 60 -55C54 -52 50 -46 46 -40L44 0H35L32 -30L26 -34L24 0H15L13 -30C0 -26 -16 -26 -26 -28L-30 0H-38L-37 -22L-40 0Z", color), eye ? circle(56, -71, 2, eye) : "");
  return flip ? mirrored(x, body) : body;
}
