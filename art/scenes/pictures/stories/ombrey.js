/*
 * Paints a rainy waterfront city as one SVG string. The city is stored first because it is both
 * drawn and handed over as the source of its own reflection. The boat, the figure and the rain
 * come later and so have no mirror image.
 */
import { at, glow, line, mist, path, rect, reflected, times } from "../../kit/draw.js";
import { lantern } from "../../kit/lamps.js";
import { rain, sky } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";
import { town } from "../../kit/places.js";

export default (w, h) => {
  // Three town layers give depth: a pale far one across the full width, then darker ones from x 0
  // to 350 and from 620 on. The tram fills the gap between them, since its 240 units centred on
  // 490 span 370 to 610. The nine posts run from y 216 to 410, overlapping the beam above and the
  // quay below, so no seam shows.
  const city =
    sky(w, h, ["#0f1722", "#27404c", "#5f7f80"]) +
    mist({ y: -80, w, h: 420, color: "#9fbcbc", strength: 0.6, seed: 4 }) +
    town({
      y: 400,
      w,
      seed: 31,
      tall: [170, 320],
      wide: [50, 110],
      paint: ["#35525c", "#4a6a70"],
      light: "#d9e6b8",
      lit: 0.16,
      pane: 6,
    }) +
    mist({ y: 180, w, h: 240, color: "#a8c6c4", strength: 0.6, seed: 7 }) +
    town({
      y: 410,
      w: 350,
      seed: 8,
      tall: [150, 300],
      wide: [70, 120],
      paint: ["#1c2c38", "#121d28"],
      light: "#ffcf7a",
      lit: 0.4,
      pane: 9,
    }) +
    town({
      x: 620,
      y: 410,
      w: 360,
      seed: 15,
      tall: [150, 320],
      wide: [70, 120],
      paint: ["#1c2c38", "#121d28"],
      light: "#ffcf7a",
      lit: 0.4,
      pane: 9,
    }) +
    rect(0, 206, w, 12, "#0f1922") +
    times(9, (i) => rect(40 + i * 112, 216, 10, 194, "#0f1922")) +
    at(
      490,
      206,
      1,
      rect(-120, -62, 240, 56, ["#c2503c", "#6b2430"], 'rx="10"'),
      rect(-120, -66, 240, 8, "#e9c08a"),
      times(8, (i) => rect(-108 + i * 28, -50, 20, 24, "#ffe6a8", 'rx="2"')),
      line("M-20 -66L0 -96L20 -66M-480 -98H480", "#0f1922", 3),
      glow(0, -36, 210, "#ffd98c", 0.75, 0.6),
    ) +
    rect(0, 404, w, 12, "#0f1922");
  // The reflection and its tint both start at 414, so move them together; the tint thickens from
  // 0.05 to 0.7 opacity, and the mirrored city fades with depth.
  return (
    city +
    reflected(414, w, 190, city, { strength: 0.85, ripple: 24 }) +
    rect(0, 414, w, 190, [
      [0, "#0c141c", 0.05],
      [1, "#0c141c", 0.7],
    ]) +
    at(
      480,
      520,
      1,
      path("M-110 -12H120L92 20H-86Z", ["#3a2a2c", "#140d12"]),
      lantern(104, -50, 22, { strength: 0.9 }),
      line("M104 -12V-34", "#140d12", 4),
    ) +
    figure(450, 514, 124, "coat", "#0f1620", { wear: ["umbrella"], rim: "#ffd9a0", from: "right" }) +
    rain(w, h, 320, { seed: 9, color: "#d6ecec", opacity: 0.4 })
  );
};
