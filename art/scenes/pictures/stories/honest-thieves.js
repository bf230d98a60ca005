/*
 * Assembles a gallery at night as an SVG string: skylight, four framed pictures, floor, then a lit
 * display case with a cat-like shape inside, and finally three figures. The glass is painted
 * before its contents, and the red lines come before the figures, so the figures stand in front of
 * them.
 */
import { at, beam, circle, glow, line, oval, path, rect, times } from "../../kit/draw.js";
import { figure } from "../../kit/people.js";

/**
 * The four x values pair by index with the four colour pairs, so a fifth picture needs a fifth
 * pair or its paint is undefined. The map needs join(""), because adding an array to a string
 * would put commas in the markup. The red lines fan instead of running parallel: the first goes
 * from y 452 to 470 and the last from 554 to 548, since their left ends step by 34 and their right
 * ends by 26.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#16284f", "#2b4f8a", "#14203f"]) +
  path("M330 0H630L590 90H370Z", ["#0a1230", "#33488a"]) +
  line("M430 0L443 90M530 0L517 90M352 46H608", "#0a1024", 5) +
  at(
    470,
    34,
    0.62,
    path("M-40 0Q-40 -22 0 -22Q40 -22 44 0Q40 16 0 16H-30Z", "#d0483c"),
    rect(40, -6, 66, 6, "#d0483c"),
    line("M-80 -30H80M0 -30V-20", "#e9edf7", 4),
  ) +
  [110, 250, 710, 850]
    .map(
      (x, i) =>
        rect(x - 52, 150, 104, 140, "#c9a05a") +
        rect(
          x - 42,
          160,
          84,
          120,
          [
            ["#8a5a7c", "#2a2f5a"],
            ["#e0a06a", "#6b3a4a"],
            ["#6aa0a8", "#27405c"],
            ["#b5c07a", "#3f5a4a"],
          ][i],
        ) +
        circle(x + (i % 2 ? 14 : -12), 204, 16, "#fff3d0", 'opacity=".8"') +
        path(`M${x - 42} 280v-34l30 -24l24 18l30 -26v66Z`, "#14203f", 'opacity=".7"') +
        glow(x, 200, 130, "#cfe0ff", 0.35),
    )
    .join("") +
  rect(0, 430, w, 170, ["#3f5f98", "#101a38"]) +
  beam(480, 60, 500, 60, 330, "#e9f3ff", 0.75) +
  rect(410, 400, 140, 150, ["#e9edf7", "#7a88ac"]) +
  rect(400, 390, 160, 14, "#f7fbff") +
  rect(412, 250, 136, 142, "#dff0ff", 'fill-opacity=".16" stroke="#e9f6ff" stroke-width="3"') +
  at(
    480,
    388,
    0.86,
    path(
      "M-46 0V-34Q-50 -60 -30 -64H8Q16 -92 34 -104L38 -114L46 -104Q60 -92 66 -78L56 -70L42 -76Q38 -50 32 -40V0H20V-28H-30V0Z",
      ["#e9a06a", "#9c4f34"],
    ),
    line("M-44 -56q-16 10 -14 34", "#9c4f34", 6),
  ) +
  glow(480, 340, 150, "#fff0c8", 0.7) +
  times(4, (i) => line(`M0 ${452 + i * 34}L960 ${470 + i * 26}`, "#ff4a5c", 1.6, 'opacity=".55"')) +
  figure(270, 584, 264, "worker", ["#f3f0f7", "#8a8fae"], { hair: "#231622", rim: "#ffffff", from: "right" }) +
  oval(326, 452, 44, 8, "#dfe6f7") +
  times(4, (i) => circle(300 + i * 17, 444, 7, ["#8a4a7c", "#c9704c"][i % 2])) +
  figure(716, 584, 258, "gown", ["#c23a4e", "#5a1a34"], { hair: "#20131c", wear: ["hair"], rim: "#ffffff" }) +
  figure(850, 566, 226, "coat", "#0f1730", { wear: ["hat"], rim: "#bcd3ff" });
