/*
 * Builds a portrait before a ringed planet as one string of SVG markup, from the stars forward to
 * a dark frame and the person.
 */
import { blurred, circle, glow, line, path } from "../../kit/draw.js";
import { sky, stars } from "../../kit/nature.js";
import { bust, SKIN } from "../../kit/portrait.js";

/**
 * Only sky and stars follow w and h; planet and frame are drawn for 640 by 800. The band is
 * blurred alone, which keeps the planet's rim and the ring crisp.
 */
export default (w, h) =>
  sky(w, h, ["#060914", "#121a38", "#2b2550"]) +
  stars(w, h, 260, 9) +
  circle(470, 250, 190, ["#e59a6a", "#6b2f52"]) +
  blurred(12, path("M290 230Q470 300 654 214Q470 340 290 230Z", "#ffd6a0", 'opacity=".5"')) +
  glow(470, 250, 340, "#ff9c6a", 0.45) +
  path("M240 292Q470 380 720 226Q480 330 240 292Z", "#e9c7b0", 'opacity=".7"') +
  line("M0 60Q320 -20 640 60M0 700Q320 780 640 700", "#2e2a48", 40) +
  line("M80 0V800", "#2e2a48", 26) +
  bust(300, 372, 1.16, {
    style: "crop",
    hair: ["#75788c", "#e4e6f0"],
    brow: "#5a5566",
    skin: SKIN.olive,
    clothes: "suit",
    cloth: ["#a3401f", "#ec8746", "#f3e6d8"],
    tilt: -2,
    rim: "#ffc79a",
    from: "right",
    stern: true,
    lips: "#a4545a",
    broad: 1.04,
  });
