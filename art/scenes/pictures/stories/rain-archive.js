/*
 * Paints a flooded aisle between bookshelves, with a figure under an umbrella and the whole view
 * mirrored in the water. The dry part is built once as a string, then used both directly and
 * inside the reflection. Tint, ripples, floating papers and rain follow, so they lie over the
 * mirrored image.
 */
import { beam, glow, group, oval, rect, reflected, times } from "../../kit/draw.js";
import { hangingLamp } from "../../kit/lamps.js";
import { rain } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";
import { shelves } from "../../kit/places.js";

export default (w, h) => {
  const aisle =
    rect(0, 0, w, h, "#0c1518") +
    rect(0, 330, w, 150, ["#2f5a4c", "#16302c"]) +
    glow(480, 440, 420, "#bff0b8", 0.5, 0.3) +
    times(5, (i) => {
      // Depth runs from far to near, with s going from 0.3 to 1, so that nearer shelves are
      // painted over farther ones.
      const s = 0.3 + i * 0.175;
      const [sw, sh] = [300 * s, 560 * s];
      return [-1, 1]
        .map((side) => {
          // The power of 1.5 widens the gaps towards the viewer: the right-hand shelf starts at
          // about 603 when s is 0.3 and at 954 when s is 1, for a width of 960. Left-hand shelves
          // subtract their own width to mirror this.
          const x = w / 2 + side * (54 + 420 * s ** 1.5);
          return (
            shelves(x - (side < 0 ? sw : 0), 290 - sh * 0.58, sw, sh * 0.96, {
              rows: 7,
              seed: i * 2 + side + 4,
              wood: "#1a2524",
              thick: 5 * s + 1,
              colors: ["#3f5a56", "#5f6f5c", "#34484f", "#77745c", "#4a4658"],
            }) +
            rect(x - (side < 0 ? sw : 0) - 5, 290 - sh * 0.58, sw + 10, sh, "#0a1418", `opacity="${0.5 - i * 0.1}"`)
          );
        })
        .join("");
    }) +
    [
      [480, 130, 46],
      [480, 60, 92],
    ]
      .map(([x, y, s]) => hangingLamp(x, y, s, { cord: y, shade: "#1f6a50", light: "#c6f5b8", spread: 5 }))
      .join("") +
    beam(480, 62, 430, 80, 380, "#cdf7bf", 0.3);
  // The waterline 474 is also where the figure stands, so its feet meet their reflection.
  return (
    aisle +
    figure(500, 474, 178, "coat", "#11181c", { wear: ["umbrella"], rim: "#cdf7bf" }) +
    reflected(474, w, 130, aisle + figure(500, 474, 178, "coat", "#11181c", { wear: ["umbrella"] }), {
      strength: 0.7,
      ripple: 16,
    }) +
    rect(0, 474, w, 130, [
      [0, "#0a1418", 0.1],
      [1, "#0a1418", 0.75],
    ]) +
    times(22, (i) =>
      oval(
        (i * 197) % 960,
        488 + ((i * 43) % 100),
        12 + (i % 4) * 6,
        2.5 + (i % 4),
        "none",
        'stroke="#bfe6d0" stroke-width="1.4" opacity=".5"',
      ),
    ) +
    times(9, (i) =>
      group(
        `translate(${(i * 233) % 920} ${500 + ((i * 71) % 70)}) rotate(${((i * 41) % 60) - 30})`,
        rect(-17, -6, 34, 12, "#e9e6d4", 'opacity=".75"'),
      ),
    ) +
    rain(w, 480, 130, { seed: 3, color: "#c6e8d8", lean: -0.04 })
  );
};
