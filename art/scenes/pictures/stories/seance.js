/*
 * Paints a pale apparition over a round table, with dark sitters around it and a green-coated
 * figure at the right. Painting order gives the depth: curtains and glow, the spirit, the sitters,
 * then the table that hides part of them.
 */
import { blurred, circle, faded, glow, group, line, oval, path, rect, times } from "../../kit/draw.js";
import { candle } from "../../kit/lamps.js";
import { figure } from "../../kit/people.js";

/**
 * The spirit's gown ends in a colour of zero opacity, so it dissolves downwards. The sitters stand
 * at 610, below a 600-high picture. The fringe follows the cloth's curve with half a sine wave,
 * starting at 478, 492 and again about 478 for i of 0, 4 and 8. The bowl comes after the fruit to
 * hide its lower parts.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#1c1830", "#3f2c50", "#1a1022"]) +
  times(12, (i) =>
    path(
      `M${i * 84 - 20} 0Q${i * 84 + 30} 300 ${i * 84 - 10} 600H${i * 84 + 50}Q${i * 84 + 80} 300 ${i * 84 + 56} 0Z`,
      ["#5a2a4c", "#2a1228"],
      'opacity=".75"',
    ),
  ) +
  glow(480, 250, 430, "#8ff0d8", 0.75) +
  faded(
    0.85,
    blurred(
      1.6,
      figure(
        480,
        330,
        280,
        "gown",
        [
          [0, "#e9fff8", 0.95],
          [0.6, "#9ff0dc", 0.6],
          [1, "#6fd8c4", 0],
        ],
        { hair: "#dffff4", wear: ["bun"] },
      ),
    ),
  ) +
  path("M522 190q40 -30 66 2q-30 6 -52 22Z", "#dffff4", 'opacity=".7"') +
  [
    [190, 250],
    [310, 262],
    [650, 262],
    [770, 250],
  ]
    .map(([x, t], i) =>
      figure(x, 610, t + 60, i % 2 ? "gown" : "coat", "#150b1c", {
        wear: i % 2 ? ["bun"] : [],
        rim: "#9ff0dc",
        from: x < 480 ? "right" : "left",
      }),
    )
    .join("") +
  group(
    "rotate(-5 480 440)",
    oval(480, 440, 290, 50, ["#8a4a5c", "#3a1830"]),
    path("M190 440Q200 520 250 540Q480 590 710 540Q760 520 770 440Q700 490 480 490Q260 490 190 440Z", [
      "#6b2f4c",
      "#260f22",
    ]),
    times(9, (i) => line(`M${230 + i * 62} ${478 + Math.sin((i / 8) * 3.14) * 14}v60`, "#e0b765", 3, 'opacity=".6"')),
    times(5, (i) => circle(440 + i * 20, 404 - (i % 2) * 12, 14, ["#f0a04a", "#c9506a", "#e9c95c"][i % 3])),
    path("M420 408H540Q528 440 480 440Q432 440 420 408Z", ["#e9eef7", "#7a7f9c"]),
  ) +
  figure(846, 606, 330, "coat", ["#2f7a62", "#0f2c26"], { hair: "#d6d5e0", rim: "#b9fff0" }) +
  candle(60, 590, 60) +
  line("M0 120Q200 150 330 90", "#e0b765", 1.6, 'opacity=".7"');
