/*
 * Shows travellers at a ferry's rail at night, as one SVG string ordered from sky and shore lights
 * to sea, deck, railings and figures. The lifebuoy is built around its own origin and then placed.
 */
import { at, circle, group, line, path, rect, times } from "../../kit/draw.js";
import { lantern } from "../../kit/lamps.js";
import { glitter, moon, ridge, sky, stars, waves } from "../../kit/nature.js";
import { figure, wolf } from "../../kit/people.js";

/**
 * The shore lights look scattered but are fixed by remainders: i = 0 gives (40, 346) and i = 1
 * gives (197, 341). As 157 and 900 share no factor, no two of the 60 have the same x. The
 * lifebuoy's four blocks span 17 to 35 from its centre, just covering the ring between 18 and 34.
 */
export default (w, h) =>
  sky(w, h, ["#0a1538", "#234a80", "#5f8cb0"]) +
  stars(w, 330, 280, 3) +
  moon(640, 130, 40, { color: "#fff6dc", shade: "#e9cfa8", halo: "#9cc4ea" }) +
  ridge({ w, h: 350, y: 348, rise: 60, seed: 9, paint: "#1c3660" }) +
  times(60, (i) => circle(40 + ((i * 157) % 900), 346 - ((i * 31) % 26), 1.6, "#ffd98c")) +
  rect(0, 350, w, h, ["#3f6c98", "#14305c", "#0a1834"]) +
  glitter(640, 354, 180, 180, "#fff0c8") +
  waves({ w, h, y: 460, tall: 10, long: 150, seed: 5, paint: ["#16325c", "#0a1834"], foam: "#7ca8cc" }) +
  rect(0, 520, w, 90, ["#c9c2b8", "#6b6a78"]) +
  times(12, (i) => line(`M${i * 90 - 10} 524V400`, "#f3efe8", 7)) +
  [400, 440, 480].map((y, i) => line(`M0 ${y}H960`, "#f3efe8", i ? 4 : 9)).join("") +
  at(
    170,
    452,
    1,
    circle(0, 0, 34, "#f3efe8"),
    circle(0, 0, 18, "#2c4c78"),
    times(4, (i) => group(`rotate(${45 + i * 90})`, rect(-9, -35, 18, 18, "#d0483c"))),
  ) +
  figure(520, 566, 268, "gown", ["#f0b445", "#a85a1c"], {
    hair: "#7a3618",
    wear: ["hair"],
    rim: "#fff0c0",
    from: "right",
  }) +
  wolf(690, 570, 106, "#1c2036", { eye: "#ffd95c", flip: true }) +
  path("M648 512h62l-4 34h-56Z", "#d0483c") +
  figure(372, 566, 276, "worker", ["#3a4a78", "#1a2240"], { hair: "#1a1420", rim: "#dbe9ff", from: "right" }) +
  lantern(860, 90, 42, { cord: 120, strength: 0.6 });
