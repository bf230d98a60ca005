/*
 * Draws an orchard growing round the inside of a drum, as one SVG string. Spokes, ground and trees
 * are all arranged about the centre (480, 300), so moving that point means changing it throughout.
 * Two larger trees frame the corners, and falling petals go on last.
 */
import { circle, glow, group, line, rect, times } from "../../kit/draw.js";
import { flakes, tree } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";

export default (w, h) => {
  // Shared by the ring of trees and the two large corner trees.
  const blossom = ["#ffd9e6", "#f7a9c4", "#fff0f4", "#e987ac"];
  // The ground is a big rectangle with a circular hole cut by the even-odd fill rule, leaving the
  // centre visible. Each arc ends at 480.1 instead of 480 because SVG drops an arc whose ends
  // coincide. Trees turn by 20 degrees from a start of 10, so the 18 fill the circle but leave the
  // very bottom, where the figures stand, free.
  return (
    rect(0, 0, w, h, ["#16243f", "#2c4a68", "#16243f"]) +
    circle(480, 300, 283, "#9fd3cf") +
    glow(480, 300, 520, "#e9fff0", 0.95) +
    circle(480, 300, 64, "#fffdf0") +
    times(16, (i) => group(`rotate(${i * 22.5} 480 300)`, line("M480 362V556", "#5f8f96", 3, 'opacity=".5"'))) +
    `<path d="M-200 -200H1160V800H-200ZM480 20A280 280 0 1 0 480.1 20Z" fill="#46683f" fill-rule="evenodd"/>` +
    `<path d="M-200 -200H1160V800H-200ZM480 -60A360 360 0 1 0 480.1 -60Z" fill="#37543a" fill-rule="evenodd"/>` +
    times(
      12,
      (i) =>
        `<circle cx="480" cy="300" r="${300 + i * 26}" fill="none" stroke="#5f8a4c" stroke-width="2" opacity=".35"/>`,
    ) +
    times(18, (i) =>
      group(
        `rotate(${i * 20 + 10} 480 300)`,
        tree(480, 588, 122, "#4a3038", { seed: i + 2, leaves: blossom, depth: 5 }),
      ),
    ) +
    group("rotate(14 40 640)", tree(60, 640, 400, "#35222c", { seed: 41, leaves: blossom, depth: 6 })) +
    group("rotate(-14 920 640)", tree(900, 640, 400, "#35222c", { seed: 44, leaves: blossom, depth: 6 })) +
    line(
      "M560 588L590 452M578 590L606 456M563 568L583 571M568 544L588 547M573 520L593 523M578 496L598 499M583 472L602 475",
      "#c9a06a",
      4,
    ) +
    figure(430, 590, 92, "worker", ["#f08a4a", "#8f3a24"], { hair: "#d9dbe6", rim: "#fffbe0", from: "right" }) +
    figure(480, 594, 88, "worker", ["#8a78ac", "#4a3d64"], { hair: "#2fa8a0", rim: "#fffbe0", from: "right" }) +
    flakes(w, h, 150, { color: "#ffd3e2", size: 3, seed: 7 })
  );
};
