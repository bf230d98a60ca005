/*
 * Paints two women in a room before a wide window, with a rainy street outside. The sky, houses,
 * walkers and rain are joined into one string and handed to the window as its view, so they belong
 * behind its bars. The drapes, sill, women and writing table are painted afterwards, inside the
 * room.
 */
import { line, mist, path, rect, times } from "../../kit/draw.js";
import { candle } from "../../kit/lamps.js";
import { rain, sky } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";
import { archWindow, town } from "../../kit/places.js";

/**
 * In the drapes, i chooses the side: the offsets for 170 and 790 are near mirror images, so both
 * hems swing outwards, to 80 and 880. Change the two halves of each choice together. Outside, odd
 * walkers wear gowns and carry umbrellas, and even ones wear coats and hats.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#a88f96", "#cdb3a8", "#8a6f78"]) +
  times(33, (i) => line(`M${i * 30} 0V600`, "#ffffff", 6, 'opacity=".07"')) +
  archWindow(
    480,
    500,
    470,
    470,
    sky(w, h, ["#8c9cb8", "#c3cad8", "#f0e3d6"]) +
      mist({ y: 0, w, h: 260, color: "#ffffff", strength: 0.5, seed: 5 }) +
      town({
        x: 230,
        y: 400,
        w: 500,
        seed: 7,
        tall: [130, 210],
        wide: [86, 130],
        paint: ["#e3cba4", "#b89a7c"],
        light: "#5f6a84",
        lit: 1,
        gables: 0,
        pane: 10,
      }) +
      rect(200, 396, 560, 120, ["#9a94a4", "#6f6a80"]) +
      times(5, (i) =>
        figure(300 + i * 88, 440 + (i % 2) * 18, 66, i % 2 ? "gown" : "coat", i % 2 ? "#7a5a78" : "#3f3a50", {
          wear: i % 2 ? ["umbrella"] : ["hat"],
        }),
      ) +
      rain(w, 520, 160, { color: "#ffffff", opacity: 0.5, seed: 7 }),
    "#f7efe8",
    { bars: 3, rows: 4, point: 0, thick: 10 },
  ) +
  [170, 790]
    .map((x, i) =>
      path(
        `M${x - 100} 0H${x + 100}Q${x + (i ? 110 : 20)} 300 ${x + (i ? 90 : -30)} 600H${x + (i ? 20 : -90)}Q${x - (i ? 20 : 110)} 300 ${x - 100} 0Z`,
        ["#7c8fae", "#43557a"],
      ),
    )
    .join("") +
  rect(0, 500, w, 16, "#f3e8de") +
  rect(0, 516, w, 90, ["#7d5a5c", "#4a343f"]) +
  figure(400, 580, 292, "gown", ["#8fabd0", "#4a6590"], {
    hair: "#4a2c22",
    wear: ["bun"],
    rim: "#fffaf0",
    from: "right",
  }) +
  figure(500, 584, 296, "gown", ["#d9a0a0", "#8f5a6a"], { hair: "#2a1a24", wear: ["bun"], rim: "#fffaf0" }) +
  rect(756, 470, 180, 12, ["#8a5a40", "#5a3428"]) +
  rect(772, 482, 10, 110, "#5a3428") +
  rect(910, 482, 10, 110, "#5a3428") +
  path("M800 470l44 -9l30 9Z", "#fffaf0") +
  line("M862 466q18 -40 34 -46", "#f3e8de", 4) +
  candle(910, 470, 34, { strength: 0.5 });
