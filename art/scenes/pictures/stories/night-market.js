/*
 * Renders a lantern-lit market beside water as one SVG string. The background is built first and
 * kept, because it is used twice: once as itself and once as the source of the reflection. The
 * stall, figures and bowls are added afterwards, so they are not mirrored.
 */
import { at, blurred, circle, glow, line, path, rect, reflected, times } from "../../kit/draw.js";
import { paperLantern } from "../../kit/lamps.js";
import { sky, stars } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";
import { town } from "../../kit/places.js";

export default (w, h) => {
  // Whatever should show in the water belongs in this string. Its bottom strip ends at y 386,
  // where the reflection starts.
  const far =
    sky(w, h, ["#120c2c", "#3a2256", "#8a3f5c"]) +
    stars(w, 160, 60, 4) +
    town({
      y: 372,
      w,
      seed: 12,
      tall: [110, 230],
      wide: [50, 96],
      paint: ["#3a2148", "#27153a"],
      lit: 0.3,
      pane: 7,
    }) +
    times(
      3,
      (row) =>
        line(`M-10 ${90 + row * 66}Q480 ${200 + row * 56} 970 ${70 + row * 70}`, "#1a0e22", 2.4) +
        times(11, (i) => {
          // Half steps keep the lanterns off the cord's ends: t runs from about 0.045 to 0.955.
          const t = (i + 0.5) / 11;
          // This is the quadratic Bézier formula with the same three heights as the cord's path,
          // so edit both together. For row 0 and i = 5, t is 0.5 and y is 22.5 + 100 + 17.5 = 140.
          const y = (1 - t) ** 2 * (90 + row * 66) + 2 * t * (1 - t) * (200 + row * 56) + t * t * (70 + row * 70);
          // A plain linear x is enough because the cord's control point, 480, is midway between
          // -10 and 970.
          return paperLantern(
            -10 + t * 980,
            y + 22 + row * 3,
            12 + row * 4,
            ["#ff8d5c", "#ffb85c", "#ff6a5c"][(i + row) % 3],
            0.45,
          );
        }),
    ) +
    rect(0, 366, w, 20, "#2a1630");
  // The steam's even puffs start from x 420 and the odd ones from 540, matching the two bowls.
  return (
    far +
    reflected(386, w, 220, far, { strength: 0.85, ripple: 22 }) +
    rect(0, 386, w, 220, [
      [0, "#160b24", 0.1],
      [1, "#160b24", 0.7],
    ]) +
    rect(210, 510, 540, 100, ["#8a4a3c", "#3a1a2a"]) +
    rect(196, 498, 568, 16, "#c98a5c") +
    line("M226 500V330M734 500V330", "#2a1630", 9) +
    times(9, (i) =>
      path(
        `M${200 + i * 62} 300H${262 + i * 62}L${268 + i * 62} 352Q${237 + i * 64} 376 ${198 + i * 62} 352Z`,
        i % 2 ? "#f7e6cc" : "#c9404a",
      ),
    ) +
    figure(350, 512, 168, "worker", "#2a1230", { wear: ["bun"], rim: "#ffc27a", from: "right" }) +
    figure(610, 512, 174, "worker", "#2a1230", { wear: ["cap"], rim: "#ffc27a" }) +
    rect(478, 498, 3, 112, "#f7efe2") +
    [
      [420, 1],
      [540, 1.1],
    ]
      .map(([x, s]) =>
        at(
          x,
          500,
          s,
          path("M-26 -22H26Q22 0 0 0Q-22 0 -26 -22Z", ["#e9d6c0", "#9c6a5c"]),
          line("M-8 -24L14 -48M0 -24L24 -46", "#e0b878", 2.4),
        ),
      )
      .join("") +
    glow(480, 440, 300, "#ffb05c", 0.55) +
    blurred(
      7,
      times(10, (i) => circle(420 + (i % 2) * 120 + Math.sin(i) * 9, 462 - i * 13, 9 + i, "#fff0e0", 'opacity=".22"')),
    )
  );
};
