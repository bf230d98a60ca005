/*
 * Paints a curving sea wall as one SVG string, with sky, distant ridge and water first and the
 * wall over them. Figures of 30 to 34 on the far stretch, against 132 and 142 on the near one,
 * give the depth.
 */
import { mist, path, rect, times } from "../../kit/draw.js";
import { gulls, ridge, sky, waves } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";
import { boat } from "../../kit/props.js";

/**
 * The dark shading path repeats the wall's lower edge, from 960 600 to 560 372, so reshaping one
 * means reshaping both. The nine steps climb from (700, 500) to (820, 436): each rises 8, its own
 * height, so they meet without gaps, and overlaps the last by 3, being 18 wide on a step of 15.
 */
export default (w, h) =>
  sky(w, h, ["#4a4a74", "#9a86a6", "#e9b9a4", "#f6dcc0"]) +
  mist({ y: 0, w, h: 300, color: "#f7e3dc", strength: 0.6, seed: 11 }) +
  ridge({ w, h: 320, y: 300, rise: 70, seed: 14, paint: ["#8a7a9c", "#a58ea8"] }) +
  rect(0, 312, w, h, ["#c9a8b0", "#6d7494", "#33405f"]) +
  waves({ w, h, y: 380, tall: 9, long: 90, seed: 3, paint: "#6d7494", foam: "#f0e3e6" }) +
  waves({ w, h, y: 440, tall: 14, long: 130, seed: 4, paint: ["#54608a", "#33405f"], foam: "#f0e3e6" }) +
  path(
    "M960 600H250Q560 560 640 470Q690 404 560 372Q480 356 380 352L384 338Q520 340 620 364Q780 404 740 480Q724 520 960 480Z",
    ["#b3a2a8", "#6b5c72"],
  ) +
  path(
    "M960 600H250Q560 560 640 470Q690 404 560 372L560 384Q664 412 616 470Q540 552 210 600Z",
    "#3f3650",
    'opacity=".6"',
  ) +
  times(9, (i) => rect(700 + i * 15, 500 - i * 8, 18, 8, i % 2 ? "#8a7a8c" : "#cbbcc0")) +
  figure(660, 540, 132, "gown", ["#8fabd0", "#4a6590"], { hair: "#4a2c22", wear: ["bun"], rim: "#ffe9cc" }) +
  figure(722, 534, 142, "coat", ["#4a3f5c", "#2c2438"], { hair: "#231822", wear: ["hat"], rim: "#ffe9cc" }) +
  figure(430, 362, 34, "coat", "#2c2438") +
  figure(500, 366, 30, "gown", "#6a3f58") +
  figure(520, 367, 30, "gown", "#8a5a6a") +
  boat(170, 400, 0.8, "#4a3444", "#efe0d6") +
  gulls(
    [
      [300, 160, 1.2],
      [350, 140, 0.9],
      [800, 200, 1.4],
      [560, 240, 0.7],
    ],
    "#4a4464",
  );
