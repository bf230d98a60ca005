// A conservatory at dusk. Pages load it as SVG, so it has no noise or other slow filters.
import { at, chance, circle, glow, inside, line, oval, path, rect, times } from "../kit/draw.js";
import { flakes, moon, pine, ridge, sky, stars, tree } from "../kit/nature.js";
import { figure } from "../kit/people.js";

/**
 * Ribs, rails, outlines, roof turret and door share this colour, so the ironwork reads as one
 * frame.
 */
const IRON = "#2a1a3c";

/**
 * A bent trunk ends at 0.7 of size above y, and eleven leaves start from that same point. Move one
 * of these heights and the leaves come off the trunk.
 */
function palm(x, y, size, color, seed) {
  const dice = chance(seed);
  return (
    line(`M${x} ${y}q${size * 0.05} ${-size * 0.4} 0 ${-size * 0.7}`, color, size * 0.045) +
    times(11, (i) => {
      // The angles run from 1.02π to 1.98π. As y grows downwards, that half turn lies above the
      // crown, and leaf 5 points straight up before its small random shift.
      const a = Math.PI * (1.02 + (i / 10) * 0.96) + dice.between(-0.08, 0.08);
      // The added 0.14 lowers each tip, so side leaves droop. At size 100 the middle tip ends 20
      // above the crown and the first about 12 below it, before the random shift.
      const [ex, ey] = [x + Math.cos(a) * size * 0.46, y - size * 0.7 + Math.sin(a) * size * 0.34 + size * 0.14];
      // The edge goes out over a high control point and returns over a lower one. The gap of 0.12
      // of size between them is the leaf's thickness.
      return path(
        `M${x} ${y - size * 0.7}Q${((x + ex) / 2).toFixed(1)} ${(Math.min(y - size * 0.7, ey) - size * 0.2).toFixed(1)} ${ex.toFixed(1)} ${ey.toFixed(1)}Q${((x + ex) / 2).toFixed(1)} ${(Math.min(y - size * 0.7, ey) - size * 0.08).toFixed(1)} ${x} ${y - size * 0.7}Z`,
        color,
      );
    })
  );
}

/** One glazed bay: the light within, what grows there, then the ironwork over it. */
function bay(x, floor, w, tall, roof, ribs, seed) {
  // One outline serves as light, clip and frame, so the three cannot drift apart. Its top is tall
  // + roof above the floor, 206 + 150 = 356 for the middle bay.
  const dome = `M${x - w / 2} ${floor}V${floor - tall}C${x - w / 2} ${floor - tall - roof * 0.9} ${x - w * 0.2} ${floor - tall - roof} ${x} ${floor - tall - roof}C${x + w * 0.2} ${floor - tall - roof} ${x + w / 2} ${floor - tall - roof * 0.9} ${x + w / 2} ${floor - tall}V${floor}Z`;
  // Palms draw from these dice before the bushes do, so a change in the number of palms reshapes
  // the bushes too. A width of 300 gives 7 palms and 14 bushes.
  const dice = chance(seed);
  return (
    path(dome, ["#8f6aa0", "#f0b48c", "#ffe0a6"]) +
    inside(
      dome,
      times(Math.round(w / 42), (i) =>
        palm(
          x - w * 0.42 + i * 42 + dice.between(-8, 8),
          floor,
          dice.between(0.6, 0.95) * tall,
          i % 2 ? "#5d4a63" : "#3f3a54",
          seed + i,
        ),
      ) +
        times(Math.round(w / 22), (i) =>
          oval(
            x - w * 0.47 + i * 22,
            floor - 6,
            dice.between(14, 24),
            dice.between(12, 34),
            i % 3 ? "#33304a" : "#55415c",
          ),
        ),
    ) +
    times(ribs + 1, (i) => {
      // Runs from -0.5 at the left wall to 0.5 at the right, so ribs must be at least 1.
      const t = i / ribs - 0.5;
      // Each rib rises to the eaves, then bends to the shared top. The bend's control point is
      // lower towards the walls, 0.98 of roof in the middle and 0.58 at the edges.
      return line(
        `M${x + t * w} ${floor}V${floor - tall}Q${x + t * w * 0.96} ${floor - tall - roof * (0.98 - t * t * 1.6)} ${x} ${floor - tall - roof}`,
        IRON,
        i % 2 ? 1.6 : 3,
      );
    }) +
    [0.36, 0.7, 1].map((t) => line(`M${x - w / 2} ${floor - tall * t}H${x + w / 2}`, IRON, t === 1 ? 5 : 2)).join("") +
    `<path d="${dome}" fill="none" stroke="${IRON}" stroke-width="5"/>`
  );
}

/**
 * Positions mix shares of w with fixed sizes. The far pines end at x 30 + 14 * 82 = 1178 for any
 * w. At w 1200 the middle bay overlaps each side bay by 15, so it is drawn after them.
 */
export function glasshouse(w, h) {
  // The ground line for bays, door and path. The roof turret sits 352 above it, just under the
  // middle bay's top at 356, so it must move if that bay's height changes.
  const floor = h * 0.74;
  return (
    sky(w, h, ["#1d1230", "#4a2f68", "#a06a96", "#eab0a0"]) +
    stars(w, h * 0.45, 110, 4) +
    moon(w * 0.8, h * 0.18, 34) +
    ridge({ w, h, y: h * 0.66, rise: 90, seed: 12, paint: "#7d5688" }) +
    times(15, (i) => pine(30 + i * 82, h * 0.74, 130 + ((i * 53) % 90), "#4a3060", i)) +
    rect(0, floor - 6, w, h, ["#4b3060", "#1a1029"]) +
    glow(w / 2, floor - 90, 620, "#ffc890", 0.6) +
    bay(w * 0.25, floor, 300, 120, 74, 10, 3) +
    bay(w * 0.75, floor, 300, 120, 74, 10, 7) +
    bay(w / 2, floor, 330, 206, 150, 12, 5) +
    at(
      w / 2,
      floor - 352,
      1,
      rect(-34, -28, 68, 32, ["#f0b48c", "#ffe0a6"]),
      times(5, (i) => line(`M${-34 + i * 17} 4V-28`, IRON, 2.4)),
      path("M-42 -26Q0 -74 42 -26Z", IRON),
      line("M0 -60V-92", IRON, 3),
      circle(0, -92, 4, IRON),
    ) +
    rect(w * 0.25 - 160, floor - 8, w * 0.5 + 320, 16, ["#8a6a94", "#3d2850"]) +
    path(`M${w / 2 - 34} ${floor}v-92q34 -40 68 0v92Z`, ["#fff0c8", "#ffd592"]) +
    line(`M${w / 2 - 34} ${floor}v-92q34 -40 68 0v92M${w / 2} ${floor}v-112`, IRON, 4) +
    path(
      `M${w / 2 - 36} ${floor + 8}H${w / 2 + 36}Q${w / 2 + 50} ${floor + 90} ${w / 2 + 190} ${h}H${w / 2 - 190}Q${w / 2 - 50} ${floor + 90} ${w / 2 - 36} ${floor + 8}Z`,
      ["#ffdca6", "#7d5474", "#3a2450"],
    ) +
    figure(w / 2 + 6, floor + 74, 104, "gown", "#1c1029", { wear: ["bun"] }) +
    times(26, (i) => {
      // Even shrubs go left and odd ones right, which leaves the path clear between them.
      const side = i % 2 ? 1 : -1;
      // Squared below, so shrubs crowd together far away and spread out nearer. The first is about
      // 71 from the middle and the last about 302, and the larger, nearer ones are painted later,
      // over the others.
      const t = (i + 2) / 28;
      return (
        oval(
          w / 2 + side * (70 + t * t * 250),
          floor + 18 + t * t * 190,
          20 + t * 34,
          12 + t * 26,
          i % 3 ? "#2a1a3c" : "#3a2450",
        ) +
        circle(w / 2 + side * (66 + t * t * 246), floor + 10 + t * t * 180, 2 + t * 4, i % 4 ? "#e9b4d8" : "#fff0d8")
      );
    }) +
    tree(w * 0.03, h * 1.02, 560, "#150c22", { seed: 5, lean: 0.1, depth: 6 }) +
    pine(w * 0.96, h * 1.04, 470, "#150c22", 4) +
    flakes(w, h, 40, { color: "#ffe2b0", size: 1.8, seed: 6 })
  );
}
