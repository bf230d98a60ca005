/*
 * Stacks SVG layers into a treasure cave, with the faded, blurred dragon shadow added before the
 * cave outline and gold so that they overlap it. The table follows, then the things on it, then
 * the two figures in front, and the embers come last, over everything.
 */
import { blurred, faded, glow, path, rect, times } from "../../kit/draw.js";
import { lantern } from "../../kit/lamps.js";
import { embers } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";
import { dragonShadow, goldHeap } from "../../kit/props.js";

/**
 * The stack on the table grows upward from i = 0 at y 442 to i = 5 at y 397. Steps of 9 with
 * blocks 8 tall leave a gap of 1, and i % 2 nudges alternate blocks 3 units sideways.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#2a1220", "#7a3a2a", "#3a1a20"]) +
  glow(600, 380, 620, "#ff9c4a", 0.75) +
  faded(0.62, blurred(3, dragonShadow(520, 262, 1.05, "#1c0a14"))) +
  path(
    "M0 0H960V130Q900 60 840 110Q790 30 730 90Q650 20 560 70Q440 10 350 80Q260 20 190 100Q110 50 70 160Q30 220 50 340Q10 420 0 600Z",
    ["#170a14", "#2a1220"],
  ) +
  path("M960 0V600Q930 420 950 300Q900 180 960 0Z", "#170a14") +
  goldHeap(220, 560, 330, 190, 4) +
  goldHeap(800, 570, 300, 150, 9) +
  path("M0 540H960V600H0Z", ["#b9782c", "#5a2c1c"]) +
  rect(520, 452, 220, 14, ["#a8683f", "#5a3020"]) +
  rect(536, 466, 16, 92, "#4a2418") +
  rect(708, 466, 16, 92, "#4a2418") +
  times(6, (i) => rect(652 + (i % 2) * 3, 442 - i * 9, 60, 8, ["#8a3f4a", "#e9dcc8", "#3f5a7a"][i % 3])) +
  path("M560 452l40 -8l40 8Z", "#fff3dc") +
  lantern(536, 428, 28, { strength: 0.9 }) +
  figure(606, 558, 176, "gown", ["#a32a4a", "#4f1026"], { hair: "#e9e6f0", wear: ["bun"], rim: "#ffe0a0" }) +
  figure(392, 572, 150, "coat", "#1f1226", { wear: ["hat"], rim: "#ffc46a", from: "right" }) +
  rect(410, 506, 28, 22, "#6b3a28", 'rx="3"') +
  embers(w, h, 70);
