/*
 * Draws a clock-covered wall, a staircase and a tall clock as one SVG string, with later pieces
 * painted over earlier ones. The small clocks come from a table of positions and take their times
 * from a shared dice object. The final mist lies over the figures too.
 */
import { at, chance, circle, glow, line, mist, path, rect, times } from "../../kit/draw.js";
import { lantern } from "../../kit/lamps.js";
import { figure } from "../../kit/people.js";
import { clock } from "../../kit/places.js";

export default (w, h) => {
  // Made inside the function, so each call starts again from chance(12) instead of carrying on
  // from an earlier picture.
  const dice = chance(12);
  // Each row is x, y and radius, in the order the clocks draw from dice.
  const places = [
    [90, 110, 44],
    [200, 70, 30],
    [290, 140, 50],
    [120, 230, 34],
    [230, 262, 28],
    [60, 330, 30],
    [400, 70, 38],
    [730, 70, 34],
    [560, 130, 44],
    [910, 60, 34],
    [906, 190, 40],
    [650, 190, 28],
    [400, 190, 26],
    [160, 350, 24],
  ];
  // Times run from 9 to about 9.16 hours, a spread of under ten minutes. The treads go from (700,
  // 300) at i = 0 to (326, 580.5) at i = 11, fading from 0.9 to 0.46 opacity on the way.
  return (
    rect(0, 0, w, h, ["#16211f", "#31463a", "#141a1a"]) +
    times(30, (i) => line(`M${i * 33} 0V600`, "#4a6250", 2, 'opacity=".35"')) +
    places.map(([x, y, r]) => clock(x, y, r, { hours: 9 + dice.between(0, 0.16) })).join("") +
    path("M960 600V300H700L300 600Z", ["#4a3028", "#1c1216"]) +
    times(12, (i) =>
      path(
        `M${700 - i * 34} ${300 + i * 25.5}H960V${306 + i * 25.5}H${700 - i * 34}Z`,
        "#9a6a48",
        `opacity="${0.9 - i * 0.04}"`,
      ),
    ) +
    line("M250 520L670 196H960", "#6b4030", 13) +
    times(13, (i) => line(`M${268 + i * 33} ${508 - i * 25.2}v96`, "#6b4030", 6)) +
    at(
      800,
      302,
      1.06,
      path("M-44 0V-216L-30 -250H30L44 -216V0Z", ["#171019", "#0c0810"]),
      circle(0, -186, 31, "#cfd8ff"),
      glow(0, -186, 190, "#9fb2ff", 0.85),
      rect(-18, -136, 36, 108, "#05040a"),
      circle(0, -56, 11, "#c9a46a"),
      line("M0 -134V-60", "#c9a46a", 3),
    ) +
    figure(190, 574, 220, "coat", ["#2f7a62", "#123a30"], { hair: "#c9c8d4", rim: "#ffd08a", from: "right" }) +
    lantern(252, 470, 42, { strength: 0.95 }) +
    figure(94, 584, 206, "worker", "#181018", { rim: "#ffd08a", from: "right" }) +
    mist({ y: 90, w, h: 300, color: "#b9c6f0", strength: 0.22, seed: 6 })
  );
};
