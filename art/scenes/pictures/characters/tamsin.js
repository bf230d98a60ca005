/*
 * Paints a figure before snowy peaks by joining SVG strings from back to front, so each later
 * piece covers the earlier ones. Sky and snow follow w and h, while the peaks and the bust keep
 * fixed coordinates.
 */
import { mist, path } from "../../kit/draw.js";
import { flakes, ridge, sky } from "../../kit/nature.js";
import { bust, SKIN } from "../../kit/portrait.js";

/**
 * The second path repeats the outline from 300 130 to 680 560, laying half-clear shade on the same
 * slopes.
 */
export default (w, h) =>
  sky(w, h, ["#294a7a", "#6f9cc4", "#e3c9c4"]) +
  mist({ y: 80, w, h: 360, color: "#ffffff", strength: 0.6, seed: 3 }) +
  path("M-20 560L150 190L210 270L300 130L420 330L500 240L680 560Z", ["#f4f1f8", "#7f9cc2"]) +
  path("M300 130L330 250L290 330L350 420L300 560H680L500 240L420 330Z", "#4e6b9c", 'opacity=".5"') +
  ridge({ w, h, y: 560, rise: 90, seed: 8, paint: ["#c5d4e8", "#7f98bd"] }) +
  bust(320, 378, 1.16, {
    style: "braids",
    hair: ["#17101a", "#4d3640"],
    skin: SKIN.dark,
    clothes: "jacket",
    cloth: ["#8f1f2c", "#d94a46", "#efdcc6"],
    tilt: 3,
    rim: "#ffe9d6",
    stern: true,
    lips: "#7a3038",
    dark: 0.28,
  }) +
  flakes(w, h, 120, { seed: 5 });
