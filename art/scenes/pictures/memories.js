// Pictures for memories. Each is shown small on a card and wide above the text, so the important part is in the middle.
import { at, circle, glow, group, line, mist, oval, path, rect, times } from "../kit/draw.js";
import { candle, lantern } from "../kit/lamps.js";
import { embers, moon, NIGHT, pines, ridge, sky, stars } from "../kit/nature.js";
import { figure } from "../kit/people.js";
import { archWindow, shelves } from "../kit/places.js";

/** Two people who have just met, under a lamp on a bridge. */
const firstMeeting = (w, h) =>
  sky(w, h, NIGHT) +
  stars(w, h * 0.6, 70, 4) +
  moon(w * 0.5, h * 0.34, 58) +
  mist({ y: h * 0.3, w, h: h * 0.4, color: "#dcbcf2", strength: 0.45, seed: 3 }) +
  ridge({ w, h, y: h * 0.72, rise: 70, seed: 6, paint: ["#8a6bab", "#6b4f96"] }) +
  path(`M0 ${h}V${h * 0.88}Q${w / 2} ${h * 0.74} ${w} ${h * 0.88}V${h}Z`, ["#3b2658", "#1a1029"]) +
  lantern(w * 0.5, h * 0.5, 20, { cord: 0, strength: 0.5 }) +
  line(`M${w * 0.5} ${h * 0.53}V${h * 0.82}`, "#1c1224", 5) +
  figure(w * 0.42, h * 0.85, 170, "coat", "#1d1230", { rim: "#ffdcb0", from: "right" }) +
  figure(w * 0.58, h * 0.85, 162, "gown", "#2a1640", { wear: ["hair"], rim: "#ffdcb0" });

/**
 * The glow comes before the seats and figures, so they stand out dark against it. Seats, figures
 * and fire all rest on 0.88 of h, and both sides are the same distance from the middle, as 0.31 +
 * 0.69 and 0.33 + 0.67 each make 1. The logs come before the flames, and the pale inner flame goes
 * over the outer one. At a scale of 1.25 the flame is 92 * 1.25 = 115 high, so with h 400 it
 * reaches from 352 up to 237.
 */
const campfire = (w, h) =>
  sky(w, h, ["#150c22", "#2b1942", "#5a3a7c", "#8a5f92"]) +
  stars(w, h * 0.6, 120, 9) +
  pines({ w, y: h * 0.74, rise: 40, seed: 5, count: 26, tall: 210, paint: "#2a1a40" }) +
  pines({ w, y: h * 0.82, rise: 20, seed: 8, count: 12, tall: 260, paint: "#1a1029" }) +
  rect(0, h * 0.8, w, h * 0.2, ["#3a2038", "#120a1c"]) +
  glow(w / 2, h * 0.8, 240, "#ff9a50", 0.9, 0.6) +
  [0.31, 0.69].map((x) => rect(w * x - 20, h * 0.88 - 40, 40, 40, ["#4a2c2c", "#1c0f18"], 'rx="6"')).join("") +
  figure(w * 0.33, h * 0.88, 118, "seated", "#1a0f20", { rim: "#ffb870", from: "right" }) +
  figure(w * 0.67, h * 0.88, 118, "seated", "#1a0f20", { rim: "#ffb870", from: "right", flip: true }) +
  at(
    w / 2,
    h * 0.88,
    1.25,
    line("M-34 2L30 -10M-30 -10L34 2", "#4a2418", 9),
    path("M0 -92C20 -62 34 -46 28 -20C24 0 -24 0 -28 -20C-34 -42 -12 -54 0 -92Z", ["#ffd08a", "#ff7a3c"]),
    path("M2 -56C14 -38 18 -28 14 -14C10 -2 -12 -2 -14 -14C-16 -28 -4 -34 2 -56Z", ["#fff6d8", "#ffc46a"]),
  ) +
  embers(w, h * 0.8, 46);

/** The way up the mountain, and two people who have set out on it. */
const blackridge = (w, h) =>
  sky(w, h, NIGHT) +
  stars(w, h * 0.5, 90, 12) +
  mist({ y: h * 0.16, w, h: h * 0.4, color: "#e6c6ee", strength: 0.5, seed: 7 }) +
  ridge({ w, h, y: h * 0.6, rise: 220, rough: 0.62, seed: 41, paint: ["#7d5f9e", "#54407a"] }) +
  at(
    w / 2,
    h * 0.9,
    1,
    path("M-230 0L-150 -96L-128 -92L-70 -206L-48 -216L-12 -316L18 -262L34 -268L84 -176L112 -170L216 0Z", [
      "#4a3570",
      "#1c1230",
    ]),
    path("M-12 -316L18 -262L34 -268L84 -176L112 -170L216 0H60L26 -120L34 -176L2 -232Z", "#120a1e", 'opacity=".4"'),
    path("M-12 -316L18 -262L34 -268L52 -236L28 -246L14 -222L-2 -250L-18 -218L-30 -240L-44 -224Z", "#e2d0f4"),
  ) +
  mist({ y: h * 0.5, w, h: h * 0.3, color: "#c9a6dc", strength: 0.5, seed: 2 }) +
  pines({ w, y: h * 0.88, rise: 30, seed: 3, count: 20, tall: 90, paint: "#1d1230" }) +
  ridge({ w, h, y: h * 0.9, rise: 50, seed: 9, paint: ["#241638", "#120a1c"] }) +
  figure(w * 0.46, h * 0.93, 104, "cloak", "#0d0716", { rim: "#f1d9ff" }) +
  figure(w * 0.55, h * 0.94, 96, "coat", "#0d0716", { rim: "#f1d9ff" }) +
  lantern(w * 0.595, h * 0.87, 12);

/**
 * The table is painted after the glow and covers the part that falls below 0.6 of h. The sheet,
 * its writing and the seal are drawn around 0, 0 and then turned and moved as one group, so they
 * keep together. The lines of writing end unevenly by a remainder: the first stops at 116, the
 * second at 63, the third at 80. The quill's shaft and its feather meet at 0.36 of w and 0.5 of h,
 * a point that is written in both and must change in both.
 */
const letter = (w, h) =>
  rect(0, 0, w, h, ["#1a0f28", "#2c1a3e", "#3e2440"]) +
  glow(w * 0.68, h * 0.3, 330, "#ffc27a", 0.55) +
  rect(0, h * 0.6, w, h * 0.4, ["#6b4238", "#2b1724"]) +
  oval(w / 2, h * 0.8, 210, 40, "#120a1c", 'opacity=".45"') +
  group(
    `translate(${w / 2} ${h * 0.64}) rotate(-7)`,
    path("M-150 -104H150V96H-150Z", ["#fff4e0", "#dcc0a8"]),
    times(6, (i) => line(`M-116 ${-68 + i * 24}H${116 - ((i * 53) % 70)}`, "#8a6a74", 4, 'opacity=".55"')),
    path("M-150 96V-104L0 22L150 -104V96Z", ["#f3dcc4", "#cda98f"], 'opacity=".0"'),
    circle(92, 66, 24, ["#b8405c", "#7c2440"]),
    circle(92, 66, 14, "#a23450"),
  ) +
  candle(w * 0.8, h * 0.66, 78) +
  line(`M${w * 0.2} ${h * 0.9}Q${w * 0.27} ${h * 0.62} ${w * 0.36} ${h * 0.5}`, "#e9dcf2", 7) +
  path(
    `M${w * 0.36} ${h * 0.5}Q${w * 0.25} ${h * 0.56} ${w * 0.235} ${h * 0.76}Q${w * 0.33} ${h * 0.68} ${w * 0.36} ${h * 0.5}Z`,
    "#cdb9e6",
  );

/** A cup by the window, before anybody else is up. */
const quietMorning = (w, h) =>
  rect(0, 0, w, h, ["#3a2850", "#54395f"]) +
  archWindow(
    w / 2,
    h * 0.76,
    w * 0.62,
    h * 0.68,
    sky(w, h, ["#8f78b8", "#d3a6c8", "#ffd9b8"]) +
      glow(w / 2, h * 0.56, 210, "#fff0cc", 0.9) +
      circle(w / 2, h * 0.56, 30, "#fff6e0") +
      ridge({ w, h, y: h * 0.66, rise: 60, seed: 15, paint: ["#b08abf", "#8a6bab"] }) +
      pines({ w, y: h * 0.74, rise: 14, seed: 2, count: 24, tall: 54, paint: "#5a3f78" }),
    "#2a1a3c",
    { bars: 1, rows: 2, thick: 9 },
  ) +
  rect(0, h * 0.76, w, h * 0.05, ["#8a5f5a", "#5d3b44"]) +
  rect(0, h * 0.81, w, h * 0.19, ["#33203f", "#1c1128"]) +
  at(
    w * 0.5,
    h * 0.76,
    1.1,
    oval(0, 2, 62, 7, "#d9c4dc"),
    path("M-38 -50H38Q40 -6 16 0H-16Q-40 -6 -38 -50Z", ["#fff8ee", "#cdb3cf"]),
    line("M38 -40Q66 -40 56 -20Q48 -8 28 -12", "#e6d2e4", 7),
    oval(0, -50, 38, 7, "#7a4a44"),
    line("M-10 -66Q-22 -84 -8 -100T-10 -134M12 -66Q0 -82 14 -98T12 -126", "#fff8ee", 4, 'opacity=".6"'),
  );

/** The pictures for single memories, by their file names. */
export const MEMORY_PICTURES = [
  ["first-kiss", firstMeeting],
  ["campfire", campfire],
  ["blackridge", blackridge],
  ["letter", letter],
  ["quiet-morning", quietMorning],
];

/** For the list of all memories: a wall of books by candlelight. */
export const memoryLibrary = (w, h) =>
  rect(0, 0, w, h, ["#1a1029", "#2a1840"]) +
  times(4, (i) =>
    shelves(i * (w / 4) + 8, 20, w / 4 - 16, h - 40, {
      rows: 4,
      seed: i + 5,
      wood: "#2a1838",
      thick: 7,
      colors: ["#5a3a7c", "#7d4f86", "#4a3470", "#96688f", "#3c2a5a"],
    }),
  ) +
  rect(0, 0, w, h, "#140d1d", 'opacity=".35"') +
  glow(w * 0.72, h * 0.55, 380, "#ffc27a", 0.6) +
  candle(w * 0.72, h * 0.98, 110) +
  candle(w * 0.77, h, 74, { strength: 0.5 });

/** For the World Bible when it is opened on its own: a window, with a cat in it. */
export const archWithCat = (w, h) =>
  rect(0, 0, w, h, ["#1a1029", "#241638"]) +
  archWindow(
    w / 2,
    h * 0.8,
    w * 0.66,
    h * 0.66,
    sky(w, h, NIGHT) +
      stars(w, h * 0.7, 60, 6) +
      moon(w * 0.58, h * 0.36, w * 0.11) +
      ridge({ w, h, y: h * 0.74, rise: h * 0.1, seed: 8, paint: ["#8a6bab", "#54407a"] }),
    "#120a1c",
    { bars: 1, rows: 3 },
  ) +
  rect(w * 0.08, h * 0.8, w * 0.84, h * 0.025, ["#5d3b64", "#33203f"]) +
  at(
    w * 0.42,
    h * 0.802,
    w / 260,
    path(
      "M-22 0C-30 -22 -20 -44 -12 -54C-20 -60 -22 -72 -18 -86L-8 -78Q0 -81 8 -78L18 -86C22 -72 20 -60 12 -54C22 -42 30 -20 22 0Z",
      "#0d0716",
    ),
    line("M20 -6Q46 -4 48 14T30 40", "#0d0716", 8),
  );
