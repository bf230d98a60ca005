/*
 * Builds one portrait as a string of SVG markup: a wall, a rainy window onto a town, two curtains,
 * then the person. Later pieces cover earlier ones, so the order of the sum is the depth.
 */
import { line, path, rect, times } from "../../kit/draw.js";
import { rain, sky } from "../../kit/nature.js";
import { archWindow, town } from "../../kit/places.js";
import { bust, SKIN } from "../../kit/portrait.js";

/**
 * Curtains and town are placed for 640 by 800; another size stretches only the wall, the sky and
 * the rain's width. Folds follow the curtains they crease.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#cdb9b4", "#a08d98"]) +
  archWindow(
    440,
    560,
    300,
    520,
    sky(w, h, ["#8fa3c0", "#c9cfdc", "#eadfd6"]) +
      town({
        x: 280,
        y: 470,
        w: 360,
        seed: 5,
        tall: [80, 170],
        paint: ["#cdb696", "#a08c78"],
        light: "#6a6678",
        lit: 0.6,
        gables: 0.1,
      }) +
      rain(w, 560, 60, { color: "#ffffff", opacity: 0.5 }),
    "#f3ece6",
    { bars: 2, rows: 4, point: 0 },
  ) +
  path("M210 0Q300 300 220 800H140Q220 300 130 0Z", ["#7c8fae", "#4d5f80"]) +
  path("M0 0H140Q220 300 140 800H0Z", ["#8fa2c0", "#5b6d90"]) +
  times(5, (i) => line(`M${20 + i * 32} 0Q${70 + i * 34} 300 ${20 + i * 30} 800`, "#47587a", 4, 'opacity=".4"')) +
  bust(300, 374, 1.16, {
    style: "bun",
    hair: ["#4a2c22", "#96694a"],
    skin: SKIN.fair,
    clothes: "gown",
    cloth: ["#4a6590", "#8fabd0", "#f7f1ea"],
    tilt: -5,
    rim: "#fffaf0",
    from: "right",
    lips: "#bf6a70",
    dark: 0.24,
  });
