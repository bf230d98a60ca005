/*
 * Paints a small stage with a piano and a microphone in a spotlight, seen from the tables of a dim
 * club. Curtains and stage come first, then the furniture and a guest in a hat. Mist is laid over
 * them, and the glowing moth is painted after it so that it stays clear.
 */
import { at, beam, glow, group, line, mist, oval, path, rect, times } from "../../kit/draw.js";
import { candle } from "../../kit/lamps.js";
import { figure } from "../../kit/people.js";

/**
 * Pleats are 66 wide at the top but 72 apart, so a strip of the dark wall shows between them. Each
 * table hangs on its y: for 570 the top is at 510, the leg runs from 514 to 584 and the candle
 * stands at 508.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#24102a", "#4a1c3c", "#180a1c"]) +
  times(14, (i) =>
    path(
      `M${i * 72 - 20} 0Q${i * 72 + 20} 220 ${i * 72 - 14} 440H${i * 72 + 40}Q${i * 72 + 66} 220 ${i * 72 + 46} 0Z`,
      ["#8a2444", "#3f1230"],
      'opacity=".8"',
    ),
  ) +
  rect(0, 430, w, 30, ["#b5764a", "#5a2f2c"]) +
  rect(0, 460, w, 140, ["#2a1426", "#0f0712"]) +
  beam(560, -10, 460, 30, 250, "#fff0d0", 0.85, -60) +
  oval(500, 436, 130, 14, "#ffe9c0", 'opacity=".5"') +
  line("M500 440V236M500 240l-20 -16", "#c9c6d6", 6) +
  group("rotate(-35 474 218)", rect(460, 206, 30, 16, ["#f0f0f7", "#7a7a8c"], 'rx="8"')) +
  oval(500, 442, 34, 6, "#c9c6d6") +
  path("M530 440q10 -14 26 -10l14 -5l-6 8l12 2l-12 5Z", "#c9cbe2") +
  at(
    240,
    438,
    1,
    path("M-130 0V-20L-126 -90H60Q130 -92 130 -50Q130 -24 60 -22V0H50V-22H-110V0Z", ["#2a1c30", "#0c0710"]),
    path("M-120 -92L-60 -196Q90 -190 126 -92Z", ["#3d2a44", "#170d1c"]),
  ) +
  glow(110, 384, 120, "#ffcf8a", 0.5) +
  [
    [120, 570],
    [330, 590],
    [800, 575],
  ]
    .map(
      ([x, y]) =>
        oval(x, y - 60, 64, 12, ["#6b3a44", "#331828"]) +
        rect(x - 4, y - 56, 8, 70, "#1c0c18") +
        candle(x, y - 62, 20, { strength: 0.55, light: "#ff9c6a" }),
    )
    .join("") +
  figure(870, 600, 240, "coat", "#0d0812", { wear: ["hat"], rim: "#ffc9a0" }) +
  mist({ y: 60, w, h: 440, color: "#f0c9d8", strength: 0.3, seed: 8, grain: [0.006, 0.01] }) +
  at(
    700,
    150,
    1.1,
    glow(0, 0, 90, "#f0b0d0", 0.7),
    path(
      "M0 0C-14 -34 -60 -40 -66 -14C-66 6 -34 14 0 4C34 14 66 6 66 -14C60 -40 14 -34 0 0ZM0 4C-20 12 -36 26 -24 38C-12 44 -2 24 0 10C2 24 12 44 24 38C36 26 20 12 0 4Z",
      ["#ffd3e4", "#b3568a"],
    ),
  );
