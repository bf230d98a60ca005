/*
 * Paints a figure in a lamplit room with a window on moonlit hills, as SVG strings joined from
 * back to front. No clip is used: stars and hills run past the window, and the wall pieces after
 * them hide what spills over.
 */
import { path, rect } from "../../kit/draw.js";
import { hangingLamp } from "../../kit/lamps.js";
import { moon, ridge, stars } from "../../kit/nature.js";
import { bust, SKIN } from "../../kit/portrait.js";

/**
 * The window spans x 60 to 300 and y 120 to 450.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#3a1a2c", "#1d0e1c"]) +
  rect(60, 120, 240, 330, ["#131a38", "#47406f"]) +
  stars(300, 300, 60, 4) +
  moon(190, 210, 30) +
  ridge({ w: 300, h: 450, y: 400, rise: 130, seed: 8, paint: "#8e8bb8" }) +
  rect(0, 0, 60, h, "#2f1524") +
  rect(300, 0, w, h, ["#4a2136", "#24101f"]) +
  rect(0, 450, w, 16, "#c08a52") +
  rect(0, 0, 300, 120, "#3a1a2c") +
  rect(52, 112, 8, 346, "#c08a52") +
  rect(300, 112, 8, 346, "#c08a52") +
  rect(0, 466, w, h, ["#3b1a2d", "#180a16"]) +
  path("M60 120Q130 190 70 450H60ZM300 120Q230 190 290 450H300Z", ["#a33a58", "#5a1d3d"]) +
  hangingLamp(480, 170, 90, { light: "#ffcf8a", cord: 170 }) +
  bust(340, 370, 1.16, {
    style: "swept",
    hair: ["#7a3018", "#d9793e"],
    skin: SKIN.fair,
    clothes: "uniform",
    cloth: ["#3b1838", "#7a3563", "#e5bd72"],
    extras: ["freckles"],
    tilt: 4,
    rim: "#ffd9a0",
    from: "right",
    lips: "#b3625e",
  });
