/*
 * Builds a portrait before a wall of clocks as one string of SVG markup, layered from the wall to
 * the person.
 */
import { glow, rect, times } from "../../kit/draw.js";
import { candle } from "../../kit/lamps.js";
import { clock } from "../../kit/places.js";
import { bust, SKIN } from "../../kit/portrait.js";

/**
 * The eight upright strips stand 84 apart, the last at 588. They follow the wall and precede the
 * clocks, which would otherwise be striped.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#182a26", "#2c3f36", "#101a1a"]) +
  times(8, (i) => rect(i * 84, 0, 3, h, "#4a5f4e", 'opacity=".5"')) +
  clock(120, 160, 74, { hours: 4.17 }) +
  clock(500, 130, 56, { hours: 9.1 }) +
  clock(330, 90, 36, { hours: 2.6 }) +
  clock(560, 330, 68, { hours: 4.17 }) +
  clock(70, 400, 52, { hours: 7.4 }) +
  candle(598, 600, 70) +
  glow(560, 560, 340, "#ffc27a", 0.35) +
  bust(320, 376, 1.16, {
    style: "swept",
    hair: ["#6a6c78", "#e3e2ea"],
    brow: "#7a7a86",
    skin: SKIN.rose,
    clothes: "coat",
    cloth: ["#123a30", "#2f7a62", "#c79a52"],
    extras: ["beard", "glasses"],
    tilt: -3,
    rim: "#ffd9a0",
    from: "right",
  });
