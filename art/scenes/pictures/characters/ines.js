/*
 * Builds a portrait before a lit tower in the rain as one string of SVG markup, painted from the
 * sky forward to the drops.
 */
import { beam, glow, mist, path, rect } from "../../kit/draw.js";
import { rain, ridge, sky } from "../../kit/nature.js";
import { bust, SKIN } from "../../kit/portrait.js";

/**
 * The tower keeps its place at any size, while sky, mist, ridge and rain take w. The red bands are
 * plain rectangles fitted to its sloping sides, so a new slope needs new bands.
 */
export default (w, h) =>
  sky(w, h, ["#101a30", "#274059", "#6d8798", "#b9b3a8"]) +
  mist({ y: 120, w, h: 420, color: "#c9d6df", strength: 0.55, seed: 4 }) +
  path("M478 560L492 210H548L562 560Z", ["#e9e1dc", "#8f94a8"]) +
  rect(490, 300, 62, 46, "#a8414a") +
  rect(485, 420, 72, 50, "#a8414a") +
  rect(484, 170, 72, 40, "#ffe9b0") +
  path("M478 172L520 132L562 172Z", "#26203a") +
  glow(520, 190, 210, "#ffdf9b", 0.9) +
  beam(520, 190, 560, 26, 190, "#ffe8b8", 0.35, -560) +
  ridge({ w, h, y: 590, rise: 60, seed: 5, paint: ["#1b2740", "#0f1626"] }) +
  bust(300, 370, 1.16, {
    style: "tail",
    hair: ["#1c1826", "#5b5a70"],
    skin: SKIN.rose,
    clothes: "oilskin",
    cloth: ["#a8701f", "#e2b04a", "#f0cd7c"],
    extras: ["freckles"],
    tilt: -3,
    rim: "#ffe3a8",
    from: "right",
    broad: 1.04,
  }) +
  rain(w, h, 130, { seed: 3 });
