/*
 * Builds a portrait between two bookcases under a green lamp as one string of SVG markup, layered
 * from the dark wall to the rain.
 */
import { beam, rect } from "../../kit/draw.js";
import { hangingLamp } from "../../kit/lamps.js";
import { rain } from "../../kit/nature.js";
import { shelves } from "../../kit/places.js";
import { bust, SKIN } from "../../kit/portrait.js";

/**
 * The outer cases run 10 past the left edge and to 660 on the right, which hides their sides at a
 * width of 640. The faint rain comes after the bust, so it also crosses the face.
 */
export default (w, h) =>
  rect(0, 0, w, h, "#0d1118") +
  shelves(-10, 20, 230, 640, {
    rows: 7,
    seed: 4,
    wood: "#1c2228",
    colors: ["#3a4a4f", "#54605a", "#2d3844", "#6b6a58", "#3f3f4f"],
  }) +
  shelves(430, 20, 230, 640, {
    rows: 7,
    seed: 9,
    wood: "#1c2228",
    colors: ["#3a4a4f", "#54605a", "#2d3844", "#6b6a58", "#3f3f4f"],
  }) +
  rect(226, 0, 198, h, ["#18252b", "#0b1015"]) +
  hangingLamp(325, 100, 130, { cord: 100, shade: "#1f5a48", light: "#bff0b8", spread: 4 }) +
  beam(325, 100, 620, 110, 480, "#c9f2c0", 0.22) +
  bust(320, 380, 1.16, {
    style: "wet",
    hair: ["#12141c", "#3d4656"],
    skin: SKIN.fair,
    clothes: "coat",
    cloth: ["#252b36", "#59636f", "#5a1f2c"],
    extras: ["stubble"],
    tilt: -4,
    rim: "#c9f5cf",
    stern: true,
    dark: 0.5,
    lips: "#9a5c5c",
  }) +
  rain(w, h, 90, { seed: 9, color: "#bfe6d8", opacity: 0.3 });
