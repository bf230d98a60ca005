/*
 * Draws a narrow eating counter as one SVG string, back to front: tiled wall, shelves, the cook,
 * the counter, bowls, stools and lamps. The counter is added after the cook so that it hides the
 * lower body. Repeated items vary by remainders of their index, so the picture needs no random
 * source.
 */
import { at, blurred, circle, line, oval, path, rect, times } from "../../kit/draw.js";
import { hangingLamp } from "../../kit/lamps.js";
import { figure } from "../../kit/people.js";

/**
 * Odd tile rows shift left by 20, half a step, and the 25th column still reaches x 977, so no bare
 * strip shows at 960. Each jar's extra height is also taken off its top, keeping its base on the
 * shelf at 176: at i = 3 the top is 123 and the height 53. Steam sits outside at, in picture
 * coordinates, so a bowl's scale does not affect it, and n shifts its sway between bowls.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#2b1a2a", "#5c3a36", "#3a2028"]) +
  times(7, (r) =>
    times(25, (i) =>
      rect(
        i * 40 - (r % 2) * 20,
        90 + r * 34,
        37,
        31,
        ["#6f8f8a", "#5f7f80", "#7d9a90", "#557478"][(i * 7 + r * 3) % 4],
        'opacity=".5" rx="2"',
      ),
    ),
  ) +
  [176, 268].map((y) => rect(60, y, 840, 9, "#a8683f")).join("") +
  times(17, (i) =>
    rect(
      80 + i * 48,
      176 - 26 - (i % 4) * 9,
      28,
      26 + (i % 4) * 9,
      [
        ["#d9a860", "#8a5a3a"],
        ["#b85a48", "#6b2c34"],
        ["#e9dcc8", "#a08a80"],
        ["#7a8f6a", "#3f5044"],
      ][i % 4],
      'rx="5"',
    ),
  ) +
  times(
    9,
    (i) =>
      line(`M${130 + i * 86} 276v16`, "#2a1a20", 3) +
      circle(130 + i * 86, 310, 17 + (i % 3) * 4, ["#e09a5c", "#7a3f2c"]),
  ) +
  figure(470, 470, 250, "worker", ["#f3e8de", "#a08c94"], { hair: "#2a1620", wear: ["bun"], rim: "#ffd39a" }) +
  path("M452 254q18 -10 36 0l-2 -13q-16 -10 -32 0Z", "#e0883f") +
  rect(0, 400, w, 26, ["#e2a468", "#9c6038"]) +
  rect(0, 426, w, 200, ["#5a3030", "#2a1620"]) +
  times(32, (i) => line(`M${i * 31} 430V600`, "#1c0e16", 2, 'opacity=".5"')) +
  [
    [300, 1],
    [640, 1.1],
    [790, 0.9],
  ]
    .map(
      ([x, s], n) =>
        at(
          x,
          401,
          s,
          path("M-26 -18H26Q20 0 0 0Q-20 0 -26 -18Z", ["#fff3e4", "#b08a80"]),
          oval(0, -18, 26, 5, "#c9683c"),
        ) +
        blurred(
          6,
          times(6, (i) => circle(x + Math.sin(i + n) * 8, 372 - i * 14, 7 + i * 1.6, "#fff0e0", 'opacity=".26"')),
        ),
    )
    .join("") +
  times(9, (i) =>
    at(
      72 + i * 102,
      600,
      1,
      rect(-4, -104, 8, 104, "#c08a52"),
      oval(0, -108, 34, 10, ["#c9563c", "#6b2430"]),
      line("M-20 -34H20", "#c08a52", 5),
    ),
  ) +
  times(5, (i) => hangingLamp(96 + i * 192, 92, 84, { cord: 92, shade: "#1f2c4a" }));
