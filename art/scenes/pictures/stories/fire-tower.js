/*
 * Layers a sunset from far to near as one SVG string: sky, ridges, trees, the tower, then a last
 * row of dark pines over its foot. The tower is drawn in local coordinates around its base and
 * placed by at, while the figure beside the cabin uses picture coordinates.
 */
import { at, circle, glow, line, mist, path, rect, times } from "../../kit/draw.js";
import { pines, ridge, sky, stars } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";

/**
 * Moving the tower means moving the figure by hand: the platform top at local y -346 lands at 590
 * - 346 = 244, close to the figure's 246. The middle pines and the ridge after them share y 500,
 * rise 50, seed 7 and paint, so change those values in both.
 */
export default (w, h) =>
  sky(w, h, ["#241c4c", "#7a3f7c", "#e5775c", "#ffc27a"]) +
  stars(w, 220, 130, 8) +
  mist({ y: 60, w, h: 300, color: "#ffb08c", strength: 0.45, seed: 6 }) +
  glow(700, 380, 420, "#ffb45c", 0.7) +
  ridge({ w, h, y: 400, rise: 90, seed: 31, paint: ["#b0567a", "#8a4674"] }) +
  circle(782, 356, 3, "#fff0b0") +
  glow(782, 356, 46, "#ffe08a", 1) +
  ridge({ w, h, y: 440, rise: 80, seed: 12, paint: ["#6b3868", "#54305c"] }) +
  pines({ w, y: 500, rise: 50, seed: 7, count: 60, tall: 66, paint: "#3f2650" }) +
  ridge({ w, h, y: 500, rise: 50, seed: 7, paint: "#3f2650" }) +
  mist({ y: 400, w, h: 160, color: "#ff9f8c", strength: 0.35, seed: 2 }) +
  at(
    300,
    590,
    1,
    line(
      "M-70 0L-44 -330M70 0L44 -330M-66 -40L58 -160M66 -40L-58 -160M-58 -160L50 -270M58 -160L-50 -270",
      "#1c1026",
      8,
    ),
    rect(-78, -346, 156, 14, "#1c1026"),
    rect(-58, -420, 116, 76, "#3a1f38"),
    times(4, (i) => rect(-52 + i * 27, -408, 22, 46, ["#fff0b8", "#ffb45c"])),
    path("M-84 -418L0 -478L84 -418Z", "#1c1026"),
    line("M0 -478v-40M-78 -346v-26H78v26", "#1c1026", 4),
    glow(0, -384, 210, "#ffb860", 0.9),
  ) +
  figure(352, 246, 50, "worker", "#1c1026") +
  pines({ w, y: 600, rise: 30, seed: 3, count: 22, tall: 150, paint: "#180d22" });
