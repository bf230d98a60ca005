/*
 * Builds a train crossing a viaduct as one SVG string, from mountains and pines to arches,
 * carriages and engine. Smoke and snow go in last, over the train. The arches, carriages, windows
 * and wheels come from index arithmetic on fixed spacings.
 */
import { blurred, circle, glow, mist, path, rect, times } from "../../kit/draw.js";
import { flakes, moon, pines, sky, stars } from "../../kit/nature.js";

/**
 * Carriages start at x -40, 156, 352 and 548; a width of 188 on a step of 196 leaves 8 between
 * them, and the last ends at 736, just before the engine at 746. A window dims when (i + n) % 6 is
 * 2, which is n = 2 in the first carriage but n = 0 and 6 in the third. Smoke drifts from (868,
 * 288) above the funnel to (362, 193), growing from radius 14 to 58.
 */
export default (w, h) =>
  sky(w, h, ["#0c1030", "#28306a", "#6c6fae", "#b9a8cf"]) +
  stars(w, 320, 200, 5) +
  moon(200, 120, 34) +
  path("M-20 460L120 210L190 300L300 130L420 330L520 220L660 400L770 180L980 470Z", ["#e9e6f6", "#6f78b0"]) +
  path(
    "M300 130L330 260L290 330L380 460H700L520 220L420 330ZM770 180L790 300L760 360L840 470H980Z",
    "#4a5296",
    'opacity=".5"',
  ) +
  mist({ y: 250, w, h: 240, color: "#dcdcf6", strength: 0.7, seed: 4 }) +
  pines({ w, y: 520, rise: 30, seed: 5, count: 34, tall: 90, paint: "#2b3368" }) +
  times(9, (i) =>
    path(
      `M${i * 120 - 30} 600V388H${i * 120 + 90}V600H${i * 120 + 74}V470Q${i * 120 + 74} 424 ${i * 120 + 30} 424Q${i * 120 - 14} 424 ${i * 120 - 14} 470V600Z`,
      ["#4f4a7c", "#1c1a3c"],
    ),
  ) +
  rect(0, 376, w, 16, "#2a274e") +
  times(
    4,
    (i) =>
      rect(-40 + i * 196, 306, 188, 66, ["#5a2348", "#32132c"], 'rx="6"') +
      rect(-40 + i * 196, 302, 188, 9, "#c08a52") +
      times(7, (n) =>
        rect(-28 + i * 196 + n * 25, 320, 17, 24, "#ffd68c", `rx="3" opacity="${(i + n) % 6 === 2 ? 0.35 : 1}"`),
      ) +
      glow(54 + i * 196, 334, 130, "#ffc878", 0.5, 0.5) +
      times(4, (n) => circle(-16 + i * 196 + n * 46, 374, 8, "#16132e")),
  ) +
  path("M746 372V318H806V340H892Q914 344 918 372Z", ["#2a2346", "#120e24"]) +
  rect(866, 310, 16, 32, "#120e24") +
  rect(756, 326, 26, 20, "#ffd68c") +
  times(5, (i) => circle(764 + i * 34, 374, 13, "#0c0a1c")) +
  glow(920, 352, 150, "#fff0c0", 0.9) +
  blurred(
    10,
    times(12, (i) =>
      circle(868 - i * 46, 288 - i * 7 - (i % 3) * 9, 14 + i * 4, "#e6e2f6", `opacity="${0.55 - i * 0.04}"`),
    ),
  ) +
  flakes(w, h, 150, { seed: 4 });
