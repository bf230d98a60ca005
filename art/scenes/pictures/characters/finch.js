/*
 * Builds a portrait among pipes and small lights as one string of SVG markup. Positions come from
 * the loop index, not from chance, so repeated calls with the same size give these shapes the same
 * places.
 */
import { circle, glow, rect, times } from "../../kit/draw.js";
import { tree } from "../../kit/nature.js";
import { bust, SKIN } from "../../kit/portrait.js";

/**
 * A collar starts 6 left of its pipe and is 16 wider, so it sticks out on both sides. Its height
 * cycles through 140, 270, 400 and 530.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#0d2530", "#16404a", "#0c1a28"]) +
  times(
    7,
    (i) =>
      rect(20 + i * 96, 0, 30 + (i % 3) * 12, h, ["#1f5560", "#0f2a36"]) +
      rect(14 + i * 96, 140 + (i % 4) * 130, 46 + (i % 3) * 12, 22, "#2f7580"),
  ) +
  times(
    16,
    (i) =>
      circle(60 + ((i * 173) % 560), 60 + ((i * 97) % 520), 5, i % 3 ? "#7be8d6" : "#ffb86b") +
      glow(60 + ((i * 173) % 560), 60 + ((i * 97) % 520), 34, i % 3 ? "#7be8d6" : "#ffb86b", 0.7),
  ) +
  glow(150, 240, 320, "#6be0d0", 0.45) +
  tree(570, 620, 330, "#3f3426", { seed: 8, leaves: ["#5f8f4a", "#87b35e", "#3d6b40"], depth: 6 }) +
  [
    [520, 340],
    [590, 420],
    [556, 290],
  ]
    .map(([x, y]) => circle(x, y, 15, ["#fff0a0", "#e0a52e"]))
    .join("") +
  bust(310, 374, 1.16, {
    style: "spiky",
    hair: ["#136a70", "#4fd0c4"],
    brow: "#0f4a50",
    skin: SKIN.fair,
    clothes: "jersey",
    cloth: ["#3d3350", "#7a6a98", "#d9cbe9"],
    extras: ["goggles", "freckles"],
    tilt: 5,
    rim: "#8ff3e3",
    broad: 0.9,
  });
