/*
 * Paints a ballroom under a huge clock face as one string of SVG markup. The parts are joined in
 * painting order, so later shapes cover earlier ones: the clock first, then the curtains, the
 * floor, the dancers and two candles. The numbers suit a canvas 960 wide and 600 high; w and h
 * stretch only some backgrounds.
 */
import { circle, glow, group, inside, line, path, rect, times } from "../../kit/draw.js";
import { candle } from "../../kit/lamps.js";
import { flakes, moon, stars } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";

/**
 * The clip path stops at 479.9 because an SVG arc that ends exactly where it starts isn't drawn.
 * Hour marks turn 30 degrees apart, and i % 3 lengthens those at 12, 3, 6 and 9. The hands, ticks
 * and clip share the centre 480,246, so move them together.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#1a1030", "#46305f", "#1c1028"]) +
  circle(480, 246, 236, "#c9a46a") +
  circle(480, 246, 226, ["#3b4a86", "#9a94cc", "#e9d6ea"]) +
  inside(
    "M480 20A226 226 0 1 1 479.9 20Z",
    stars(960, 400, 120, 5),
    moon(600, 150, 30),
    flakes(960, 500, 90, { seed: 4 }),
  ) +
  times(12, (i) => group(`rotate(${i * 30} 480 246)`, rect(474, 30, 12, i % 3 ? 26 : 46, "#2a1b40"))) +
  times(60, (i) => group(`rotate(${i * 6} 480 246)`, rect(479, 24, 2, 9, "#2a1b40"))) +
  line("M480 246L480 246L436 108", "#2a1b40", 12) +
  line("M480 246L306 164", "#2a1b40", 7) +
  circle(480, 246, 15, "#c9a46a") +
  glow(480, 246, 420, "#d9c2ff", 0.5) +
  [130, 830]
    .map(
      (x) =>
        path(
          `M${x - 110} 0Q${x - 60} 300 ${x - 100} 600H${x + 100}Q${x + 60} 300 ${x + 110} 0Z`,
          ["#5a1d3d", "#2a0f26"],
          'opacity=".9"',
        ) +
        times(4, (i) =>
          line(`M${x - 70 + i * 46} 0Q${x - 40 + i * 28} 300 ${x - 66 + i * 44} 600`, "#1c0a1a", 5, 'opacity=".4"'),
        ),
    )
    .join("") +
  rect(0, 500, w, 100, ["#4a3060", "#150b20"]) +
  glow(480, 530, 420, "#c9a8f0", 0.35, 0.2) +
  figure(452, 560, 262, "gown", ["#8d90aa", "#4a4c66"], {
    hair: "#cbb48c",
    wear: ["bun"],
    rim: "#f0e6ff",
    from: "right",
  }) +
  figure(524, 562, 282, "coat", "#170d22", { rim: "#f0e6ff" }) +
  line("M414 418q-8 6 -3 14", "#e0384e", 4) +
  [
    [250, 196, "gown", ["hair"]],
    [292, 206, "coat", ["horns"]],
    [676, 200, "gown", ["bun"]],
    [716, 208, "coat", ["hat"]],
    [180, 180, "cloak", []],
    [790, 184, "cloak", []],
  ]
    .map(([x, t, kind, wear]) =>
      figure(x, 524, t, kind, "#1f1230", {
        wear: wear.filter((name) => name !== "horns"),
        rim: "#c3a6ea",
        from: x < 480 ? "right" : "left",
      }),
    )
    .join("") +
  candle(60, 560, 70) +
  candle(900, 560, 70);
