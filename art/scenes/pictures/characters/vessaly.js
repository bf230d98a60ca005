/*
 * Paints a robed figure before dark wings and a heap of coins, as SVG strings joined from back to
 * front. The wings and bust are centred on x 320.
 */
import { circle, glow, path, rect, times } from "../../kit/draw.js";
import { embers, ridge } from "../../kit/nature.js";
import { bust, SKIN } from "../../kit/portrait.js";

/**
 * Coins are scattered by remainders, so they keep their places: coin 5 lies at 45, 745 with radius
 * 12.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#2b0f1c", "#6b2a24", "#240c14"]) +
  path(
    "M320 300C220 60 60 30 -40 60C20 110 30 170 10 240C70 220 110 240 130 300C180 270 240 280 320 420ZM320 300C420 60 580 30 680 60C620 110 610 170 630 240C570 220 530 240 510 300C460 270 400 280 320 420Z",
    "#16060e",
    'opacity=".82"',
  ) +
  glow(320, 620, 520, "#ffae4a", 0.7) +
  ridge({ w, h, y: 610, rise: 90, seed: 6, paint: ["#f4c25a", "#a3602a"] }) +
  times(90, (i) => circle((i * 137) % 640, 580 + ((i * 71) % 190), 8 + (i % 3) * 2, ["#ffe79a", "#b9752c"])) +
  bust(320, 374, 1.16, {
    style: "bun",
    hair: ["#8a8796", "#f3f1f8"],
    brow: "#8a8796",
    skin: SKIN.olive,
    clothes: "robe",
    cloth: ["#4f1026", "#a32a4a", "#f0c46a"],
    extras: ["glasses", "earrings", "scales"],
    accent: "#f0b85a",
    tilt: 3,
    rim: "#ffc46a",
    lips: "#a8323f",
  }) +
  embers(w, h, 70);
