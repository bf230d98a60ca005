/*
 * Builds a portrait before two laden shelves as one string of SVG markup, with lamps and a warm
 * haze between the shelves and the person.
 */
import { circle, mist, rect, times } from "../../kit/draw.js";
import { hangingLamp } from "../../kit/lamps.js";
import { bust, SKIN } from "../../kit/portrait.js";

/**
 * Boards come before the pots and jars that stand on them. Each lamp's cord equals its y, so
 * lowering a lamp means lengthening its cord by as much. The haze precedes the bust and leaves it
 * sharp.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#3a2438", "#6b3d3a", "#2b1622"]) +
  [210, 330].map((y) => rect(0, y, w, 10, "#a8683f")).join("") +
  times(9, (i) => circle(50 + i * 70, 186 - (i % 3) * 3, 20 + (i % 3) * 5, ["#c97a4a", "#7a3a34"])) +
  times(12, (i) =>
    rect(
      20 + i * 54,
      330 - 52 - (i % 4) * 9,
      32,
      52 + (i % 4) * 9,
      [
        ["#7a8f6a", "#3f5044"],
        ["#d9a860", "#8a5a3a"],
        ["#b85a48", "#6b2c34"],
      ][i % 3],
      'rx="6"',
    ),
  ) +
  hangingLamp(130, 120, 110, { cord: 120 }) +
  hangingLamp(520, 90, 110, { cord: 90 }) +
  mist({ y: 300, w, h: 420, color: "#ffdcb8", strength: 0.35, seed: 6, grain: [0.008, 0.004] }) +
  bust(320, 372, 1.16, {
    style: "curls",
    hair: ["#1d1019", "#54323c"],
    skin: SKIN.brown,
    clothes: "apron",
    cloth: ["#27356b", "#4a63a8", "#e9dfe6"],
    extras: ["scarf", "earrings"],
    accent: "#e0883f",
    tilt: 3,
    rim: "#ffd39a",
    lips: "#9c4248",
    broad: 0.96,
  });
