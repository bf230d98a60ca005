/*
 * Paints a lighthouse on a rock in a storm, with a cottage beside it and a boat on the swell.
 * Three bands of waves are painted between the other parts: the rock rises behind the second band
 * and the boat behind the third.
 */
import { beam, glow, group, mist, path, rect } from "../../kit/draw.js";
import { rain, sky, waves } from "../../kit/nature.js";
import { boat, cottage } from "../../kit/props.js";

/**
 * The red stripes follow the tower's taper, so at height 280 they run from 643 to 685, just as its
 * walls do. The beams, glow and lamp share the centre 664.
 */
export default (w, h) =>
  sky(w, h, ["#0b1322", "#1d3147", "#4b6a7c", "#7f9199"]) +
  mist({ y: -60, w, h: 430, color: "#9fb4c4", strength: 0.6, seed: 7, grain: [0.003, 0.01] }) +
  beam(664, 150, 700, 16, 240, "#fff0c0", 0.75, -640) +
  beam(664, 150, 560, 12, 150, "#fff0c0", 0.3, 560) +
  waves({ w, h, y: 420, tall: 26, long: 120, seed: 2, paint: ["#3f5c70", "#243c50"], foam: "#b9ccd6" }) +
  path("M520 470L560 420L596 398L640 380H700L748 402L800 428L850 480Z", ["#2c3444", "#10141f"]) +
  path("M638 384L648 176H680L690 384Z", ["#f3ebe2", "#9aa0b0"]) +
  path("M643 280L645 236H683L685 280Z", "#a33a44") +
  path("M640 344L642 312H686L688 344Z", "#a33a44") +
  rect(642, 166, 44, 12, "#1c2233") +
  rect(648, 136, 32, 32, "#fff2bf") +
  path("M644 138L664 112L684 138Z", "#1c2233") +
  glow(664, 152, 190, "#ffe6a0", 1) +
  cottage(742, 406, 0.62, "#d9d2cc", "#2c3444") +
  waves({ w, h, y: 478, tall: 44, long: 190, seed: 5, paint: ["#2f4a5e", "#16283a"], foam: "#d3e2ea" }) +
  group("rotate(-16 250 470)", boat(250, 476, 1.15, "#5a3432")) +
  waves({ w, h, y: 540, tall: 50, long: 240, seed: 9, paint: ["#1d3345", "#0a121d"], foam: "#e6f0f4" }) +
  rain(w, h, 260, { lean: -0.45, length: 40 });
