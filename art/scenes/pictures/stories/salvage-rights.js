/*
 * Paints a small orange tug tied by a line to a great white ship, above a glowing planet in a
 * starry sky. The ship is drawn upright and then tilted as one group, while the tug is drawn
 * around its own origin and placed by at().
 */
import { at, circle, glow, group, line, mist, path, rect, times } from "../../kit/draw.js";
import { sky, stars } from "../../kit/nature.js";

/**
 * The line is outside the tilted group, so its end must be worked out after the turn: the
 * underside near 452,316 lands at about 460,329, close to the line's end at 452,330. Changing the
 * tilt means moving that end too.
 */
export default (w, h) =>
  sky(w, h, ["#050817", "#131a40", "#3a2a5e"]) +
  stars(w, h * 1.6, 420, 4) +
  mist({ y: -60, w, h: 520, color: "#7a5ac0", strength: 0.5, seed: 15, grain: [0.004, 0.006] }) +
  circle(120, 690, 340, ["#f0a878", "#5a2c4c"]) +
  glow(120, 690, 500, "#ff9c6a", 0.5) +
  group(
    "rotate(-7 560 260)",
    path(
      "M150 262C210 214 330 196 480 190H800C880 192 930 220 950 252C930 290 860 312 780 316H420C300 314 200 300 150 262Z",
      ["#ffffff", "#c3c6e4", "#6d6fa0"],
    ),
    path("M430 190L470 138H700L740 190Z", ["#eef0ff", "#a3a6cf"]),
    path("M520 138L540 108H640L656 138Z", ["#eef0ff", "#a3a6cf"]),
    times(30, (i) => circle(250 + i * 22, 238, 4, "#ffe2a0")),
    times(28, (i) => circle(262 + i * 22, 262, 4, "#ffe2a0")),
    times(22, (i) => circle(330 + i * 22, 286, 4, "#ffe2a0")),
    times(12, (i) => rect(484 + i * 18, 156, 11, 12, "#ffe2a0")),
    glow(560, 250, 470, "#ffe0b0", 0.4, 0.4),
  ) +
  line("M352 444Q420 400 452 330", "#f0d0a0", 3) +
  at(
    290,
    462,
    1,
    path("M-84 -10L-54 -46H40L78 -16L84 22L50 40H-62L-88 22Z", ["#f08a4a", "#7a2c2a"]),
    rect(-30, -76, 54, 34, ["#f7b070", "#a3482c"], 'rx="6"'),
    rect(-22, -68, 18, 16, "#bff3f0"),
    rect(0, -68, 18, 16, "#bff3f0"),
    line("M60 -30L84 -66M84 -66l14 8", "#c9cbe2", 6),
    circle(-96, 6, 13, "#3a2438"),
    glow(-124, 6, 90, "#8fd8ff", 0.95, 0.4),
    times(5, (i) => rect(-50 + i * 24, 10, 12, 5, "#3a1820")),
  ) +
  glow(300, 420, 80, "#bff3f0", 0.5);
