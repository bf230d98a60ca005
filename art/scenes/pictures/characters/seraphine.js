/*
 * Builds a portrait between two tall windows as one string of SVG markup, layered from the wall
 * through moonlight and candles to the person.
 */
import { line, mist, rect } from "../../kit/draw.js";
import { candle } from "../../kit/lamps.js";
import { moon, sky, stars } from "../../kit/nature.js";
import { archWindow } from "../../kit/places.js";
import { bust, SKIN } from "../../kit/portrait.js";

/**
 * The windows are joined with an empty string because adding the array directly would leave a
 * comma in the markup. The mist follows windows and moon to soften both, but precedes the candles.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#2a1d3a", "#4b3a5f", "#1d1229"]) +
  [120, 520]
    .map((x) =>
      archWindow(x, 520, 170, 430, sky(w, h, ["#1a1638", "#4d4a86", "#b7a8d6"]) + stars(w, 400, 90, 4), "#1a1026", {
        bars: 1,
        rows: 4,
      }),
    )
    .join("") +
  moon(120, 200, 30) +
  mist({ y: 60, w, h: 500, color: "#d6cdf0", strength: 0.25, seed: 5 }) +
  candle(590, 560, 60) +
  candle(50, 560, 60) +
  bust(320, 372, 1.16, {
    style: "crown",
    hair: ["#a08a68", "#f0e0bd"],
    brow: "#8a7252",
    skin: SKIN.fair,
    clothes: "gown",
    cloth: ["#5f6078", "#b3b4c9", "#c23a4e"],
    extras: ["earrings"],
    tilt: -4,
    rim: "#e6e0ff",
    lips: "#b3485a",
  }) +
  line("M250 560Q320 596 392 556", "#c23a4e", 4);
