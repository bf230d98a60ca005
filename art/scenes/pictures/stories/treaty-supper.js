/*
 * Paints two parties seated at one long table, the left half of the hall in blue and the right
 * half in red. The four windows share a single view of a snowy night, and two banners carry a star
 * and a crescent. The table is painted after the diners and hides their laps; the scroll, candles
 * and fruit then go on top of it.
 */
import { at, circle, line, path, rect, times } from "../../kit/draw.js";
import { candle, chandelier } from "../../kit/lamps.js";
import { flakes, sky, stars } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";
import { archWindow } from "../../kit/places.js";

/**
 * The crescent is a disc with a second disc in the banner's own colour laid over it, 10 to the
 * right and 6 up, so both must use c. In the cloth, (i % 3) - 1 bends the folds by -8, 0 or 8 in
 * turn.
 */
export default (w, h) =>
  rect(0, 0, 480, h, ["#24365e", "#16213f"]) +
  rect(480, 0, 480, h, ["#6a2a3a", "#3a1526"]) +
  [150, 330, 630, 810]
    .map((x) =>
      archWindow(
        x,
        330,
        110,
        260,
        sky(w, h, ["#171238", "#5a4a8a", "#c9a6cf"]) + stars(w, 300, 160, 4) + flakes(w, 330, 80),
        "#120c20",
        { bars: 1, rows: 4 },
      ),
    )
    .join("") +
  [
    [240, "#4a76b8", "#e9edf7"],
    [720, "#c24456", "#f7dc9a"],
  ]
    .map(
      ([x, c, m]) =>
        path(`M${x - 34} 40H${x + 34}V290L${x} 264L${x - 34} 290Z`, c) +
        (x < 480
          ? path(`M${x} 110l12 26l28 4l-20 20l5 28l-25 -14l-25 14l5 -28l-20 -20l28 -4Z`, m)
          : circle(x, 150, 24, m) + circle(x + 10, 144, 20, c)),
    )
    .join("") +
  rect(478, 0, 4, 400, "#e8c27a", 'opacity=".6"') +
  chandelier(480, 130, 210, { cord: 130 }) +
  figure(366, 540, 300, "seated", ["#b3b4c9", "#5f6078"], {
    hair: "#e0cda6",
    wear: ["bun"],
    rim: "#ffe0b0",
    from: "right",
  }) +
  figure(612, 540, 306, "seated", ["#4a3a5c", "#20162c"], {
    hair: "#20141c",
    rim: "#ffe0b0",
    from: "right",
    flip: true,
  }) +
  path("M0 424H960V446H0Z", ["#fff3e4", "#c9a89c"]) +
  path("M0 446H960V540V600H0Z", ["#e9d3c6", "#6f4c58"]) +
  times(17, (i) =>
    line(`M${i * 60} 450Q${i * 60 + ((i % 3) - 1) * 8} 530 ${i * 60} 600`, "#5a3a4a", 3, 'opacity=".35"'),
  ) +
  path("M438 424Q450 412 462 420H504Q516 412 524 424Z", "#f7e6c0") +
  line("M470 418l24 -30", "#8a4a38", 4) +
  line("M500 424l10 26M508 424l4 30", "#c23a4e", 4) +
  [60, 190, 770, 900].map((x, i) => candle(x, 424, 46 + (i % 2) * 12)).join("") +
  [130, 830]
    .map((x) =>
      at(
        x,
        426,
        0.8,
        times(5, (i) => circle((i - 2) * 15, -26 - (i % 2) * 12, 13, ["#c9506a", "#e0a35c", "#9ab05c"][i % 3])),
        path("M-44 -20H44Q34 0 0 0Q-34 0 -44 -20Z", ["#e9c08a", "#7c4a4a"]),
      ),
    )
    .join("");
