/*
 * Joins SVG layers from the sky forward to one string, so the dome has to come before the dark
 * slit and tilted tube that are painted over it.
 */
import { beam, glow, group, path, rect } from "../../kit/draw.js";
import { milkyWay, ridge, sky, stars } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";

/**
 * The dome's arc runs from x 528 to 752, which is twice its radius of 112, so it is a half circle
 * centred on (640, 392); a new radius needs both ends moved too.
 */
export default (w, h) =>
  sky(w, h, ["#070a20", "#1c1f4e", "#57407a", "#b06a7a"]) +
  milkyWay(w, h * 0.8, -34, "#a890ea", 6) +
  stars(w, 460, 320, 5) +
  ridge({ w, h, y: 480, rise: 60, seed: 17, paint: ["#4a2f5c", "#6b3f60"] }) +
  path("M0 500Q300 450 600 478T960 470V600H0Z", ["#3a2448", "#150c1e"]) +
  path("M470 600Q520 540 590 500L604 500Q590 545 620 600Z", "#7d5a74", 'opacity=".7"') +
  rect(540, 390, 200, 100, ["#cfc6e0", "#5d5078"]) +
  path("M528 392A112 112 0 0 1 752 392Z", ["#f0eafa", "#8577a4"]) +
  path("M640 392L612 284A112 112 0 0 1 664 282L690 392Z", "#1a1230") +
  group("rotate(-24 650 380)", rect(634, 236, 32, 150, ["#c99a5c", "#6b4636"]), rect(628, 228, 44, 18, "#e9c07a")) +
  glow(650, 372, 130, "#ff9a6a", 0.7) +
  rect(620, 430, 32, 60, "#ffcf8a") +
  glow(636, 462, 100, "#ffcf8a", 0.7) +
  figure(574, 498, 72, "worker", "#1a1026", { rim: "#ffd9a0", from: "right" }) +
  figure(500, 528, 80, "worker", "#1a1026", { rim: "#cfc0ff" }) +
  beam(640, -30, 330, 8, 60, "#d6ccff", 0.5, 0);
