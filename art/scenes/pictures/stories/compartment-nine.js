/*
 * Builds a railway compartment picture by joining SVG markup with +, and since SVG paints in
 * document order, later pieces cover earlier ones. The window view goes in first, then its frame,
 * the curtains, wall panels and benches, then two figures and the table between them. Most
 * coordinates are fixed numbers; w and h size the backdrop and w the ridges, so other dimensions
 * would not rescale the scene.
 */
import { circle, inside, line, path, rect, times } from "../../kit/draw.js";
import { hangingLamp } from "../../kit/lamps.js";
import { moon, ridge, stars } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";

/**
 * The wall panels form two groups of three: i = 0 to 2 give x 12, 78 and 144, and i = 3 to 5 give
 * 760, 826 and 892. The outline repeats that expression plus 7, centring its 42 units in the
 * 56-unit panel, so both copies must change together.
 */
export default (w, h) =>
  rect(0, 0, w, h, ["#5a2430", "#381422"]) +
  rect(250, 60, 460, 300, ["#0c1238", "#3f4a8a"]) +
  inside(
    "M250 60H710V360H250Z",
    stars(960, 300, 220, 6),
    moon(600, 130, 28),
    ridge({ w, h: 400, y: 320, rise: 120, seed: 12, paint: "#5c68a8" }),
    ridge({ w, h: 400, y: 350, rise: 60, seed: 15, paint: "#252c5e" }),
    times(9, (i) => line(`M${260 + i * 60} ${340 - (i % 3) * 8}h34`, "#ffd98c", 2, 'opacity=".7"')),
  ) +
  `<rect x="244" y="54" width="472" height="312" rx="16" fill="none" stroke="#c9954f" stroke-width="14"/>` +
  path("M238 40Q340 170 262 372H224V40ZM722 40Q620 170 698 372H736V40Z", ["#b3364f", "#611a34"]) +
  rect(216, 34, 528, 14, "#c9954f") +
  times(
    6,
    (i) =>
      rect(i < 3 ? 12 + i * 66 : 760 + (i - 3) * 66, 70, 56, 210, ["#8a4a38", "#5a2a28"], 'rx="4"') +
      `<rect x="${(i < 3 ? 12 + i * 66 : 760 + (i - 3) * 66) + 7}" y="78" width="42" height="194" fill="none" stroke="#c9954f" stroke-width="1.6" opacity=".7"/>`,
  ) +
  [0, 1]
    .map(
      (i) =>
        path(i ? "M700 600V400Q700 330 780 330H960V600Z" : "M260 600V400Q260 330 180 330H0V600Z", [
          "#3f6a68",
          "#1c3438",
        ]) + rect(i ? 700 : 0, 446, 260, 170, ["#5a8f8a", "#1c3438"], 'rx="18"'),
    )
    .join("") +
  figure(226, 560, 350, "seated", ["#7a3563", "#3b1838"], { hair: "#a84f24", rim: "#ffd9a0", from: "right" }) +
  figure(734, 560, 350, "seated", ["#4a5a8a", "#20284c"], {
    hair: "#1c1424",
    rim: "#ffd9a0",
    from: "right",
    flip: true,
  }) +
  rect(392, 424, 176, 12, ["#c98a5c", "#7a4a34"]) +
  rect(472, 436, 16, 170, "#5a3028") +
  path("M448 424L456 380H484L492 424Z", ["#bfe3ea", "#5f8f9c"]) +
  times(
    9,
    (i) =>
      line(`M470 384Q${450 + i * 5} 350 ${430 + i * 10} ${332 + ((i * 17) % 30)}`, "#5f8a5a", 3) +
      circle(430 + i * 10, 328 + ((i * 17) % 30), 12, ["#f3c0c8", "#e0506a", "#fff0e0"][i % 3]),
  ) +
  hangingLamp(540, 396, 44, { cord: 0, shade: "#e0a45c" }) +
  line("M540 396V424", "#c9954f", 4);
