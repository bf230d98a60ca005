/*
 * Builds a portrait before a huge low sun as one string of SVG markup, with sparks added last so
 * that they drift in front of the person.
 */
import { circle, glow, line, rect, times } from "../../kit/draw.js";
import { embers, glitter, sky } from "../../kit/nature.js";
import { bust, SKIN } from "../../kit/portrait.js";

/**
 * Disc, glow and rays repeat the centre (320, 300), so move them together. The glitter uses the
 * same x to stay beneath the sun.
 */
export default (w, h) =>
  sky(w, h, ["#2d4f7a", "#e08f62", "#ffd68a"]) +
  circle(320, 300, 170, ["#fff4c4", "#ffc25a"]) +
  glow(320, 300, 460, "#ffcf6b", 0.8) +
  times(24, (i) =>
    line(
      `M${320 + Math.cos(i * 0.2618) * 190} ${300 + Math.sin(i * 0.2618) * 190}L${320 + Math.cos(i * 0.2618) * (i % 2 ? 240 : 268)} ${300 + Math.sin(i * 0.2618) * (i % 2 ? 240 : 268)}`,
      "#fff0b8",
      6,
      'opacity=".7"',
    ),
  ) +
  rect(0, 560, w, h, ["#c47a5c", "#2d4468"]) +
  glitter(320, 566, 220, 200, "#fff0b8") +
  bust(320, 376, 1.16, {
    style: "loose",
    hair: ["#7a3618", "#e6984a"],
    skin: SKIN.olive,
    clothes: "robe",
    cloth: ["#b3691c", "#f0b445", "#fff0c0"],
    extras: ["flowers", "earrings"],
    tilt: 4,
    rim: "#fff0b0",
    lips: "#a83c3c",
    stern: true,
  }) +
  embers(w, h, 30, "#fff3c4");
