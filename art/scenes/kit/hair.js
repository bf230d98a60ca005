// Hair for a portrait, drawn round a head whose middle is at (0, 0).
import { chance, circle, group, inside, line, oval, path, times } from "./draw.js";

/**
 * Strands start close together at the crown and fan out: x = 100 starts at 45, bends by way of 110
 * and ends within `bend` of 100. Many run past the hair, and the clip to `outline` trims them. The
 * fixed seed gives a style the same strands each time.
 */
const strands = (outline, color, seed, bend = 26) => {
  const dice = chance(seed);
  return inside(
    outline,
    times(26, () => {
      const x = dice.between(-130, 130);
      return line(
        `M${x * 0.45} -176Q${x * 1.1} -120 ${x + dice.between(-bend, bend)} ${dice.between(0, 260)}`,
        color,
        dice.between(1.5, 5),
        `opacity="${dice.between(0.12, 0.42).toFixed(2)}"`,
      );
    }),
  );
};
/**
 * `c` is [base, light]. The shape fades from light at the top to base below, and the strands
 * repeat the light colour over it. The same outline serves as fill and as clip.
 */
const lock = (outline, [base, light], seed) => path(outline, [light, base]) + strands(outline, light, seed);

const CAP =
  "M-84 6C-104 -60 -100 -166 2 -170C104 -166 104 -60 84 6C86 -20 82 -52 70 -70C40 -92 -6 -100 -34 -98C-58 -92 -80 -56 -84 6Z";

/** Each style returns the hair behind the head and the hair over the forehead. */
export const HAIR = {
  long: (c) => [
    lock(
      "M-4 -172C-116 -170 -118 -60 -112 20C-116 110 -150 170 -132 250C-90 300 90 300 132 250C150 170 116 110 112 20C118 -60 108 -170 -4 -172Z",
      c,
      3,
    ),
    lock(
      "M-86 40C-108 -40 -110 -168 0 -172C110 -168 108 -40 88 44C86 -10 70 -70 16 -112C-20 -92 -78 -60 -86 40Z",
      c,
      8,
    ),
  ],
  loose: (c) => [
    lock(
      "M0 -176C-130 -180 -140 -70 -136 0C-176 60 -130 110 -178 190C-150 290 -70 250 -40 280C40 300 120 290 172 214C140 140 176 70 138 10C146 -70 126 -180 0 -176Z",
      c,
      5,
    ),
    lock("M-90 50C-118 -40 -116 -176 0 -180C116 -176 118 -30 96 60C92 -10 74 -66 30 -106C0 -84 -74 -74 -90 50Z", c, 9),
  ],
  crop: (c) => [
    "",
    lock(
      "M-80 -30C-96 -90 -92 -158 -10 -166C50 -178 100 -130 82 -26C78 -52 76 -70 64 -86C30 -78 -30 -98 -56 -84C-72 -76 -76 -54 -80 -30Z",
      c,
      4,
    ),
  ],
  swept: (c) => [
    "",
    lock(
      "M-82 -8C-96 -50 -104 -136 -30 -166C30 -194 118 -160 84 -6C82 -40 78 -60 66 -78C34 -70 6 -84 -22 -108C-44 -88 -74 -76 -82 -8Z",
      c,
      6,
    ),
  ],
  // The four loose strands are given as start and end points. Their bend is the midpoint moved 8
  // to the right: for the first one, (-50 - 62) / 2 + 8 = -48 at height -55.
  wet: (c) => [
    path("M-88 30C-104 -60 -90 -160 0 -164C90 -160 104 -60 88 30Z", c[0]),
    lock(`${CAP}`, c, 6) +
      [
        [-50, -92, -62, -18],
        [-30, -98, -36, -40],
        [22, -98, 34, -46],
        [-66, -80, -76, 8],
      ]
        .map(([a, b, x, y]) => line(`M${a} ${b}Q${(a + x) / 2 + 8} ${(b + y) / 2} ${x} ${y}`, c[0], 9))
        .join(""),
  ],
  // The knot reaches from -222 to -130, and the hair painted after it covers its lower part, so it
  // seems to sit behind the head.
  bun: (c) => [
    circle(0, -176, 46, [c[1], c[0]]) + path("M-86 10C-100 -60 -90 -160 0 -164C90 -160 100 -60 86 10Z", c[0]),
    lock("M-82 -6C-100 -70 -92 -162 0 -166C92 -162 100 -70 82 -6C80 -48 56 -92 2 -112C-54 -92 -80 -48 -82 -6Z", c, 4),
  ],
  crown: (c) => [
    path("M-88 40C-104 -60 -92 -160 0 -164C92 -160 104 -60 88 40Z", c[0]),
    lock("M-82 -2C-100 -70 -92 -160 0 -164C92 -160 100 -70 82 -2C78 -50 50 -94 0 -104C-50 -94 -78 -50 -82 -2Z", c, 4) +
      times(13, (i) => {
        // Thirteen leaves of the plait go from 1.03 to 1.97 times pi. As y points down, this is
        // the upper arc from left to right, with i = 6 at the top, (0, -160).
        const a = Math.PI * (1.03 + (i / 12) * 0.94);
        // Turning neighbours by 40 and 130 degrees in turn sets them across each other, which
        // makes the ovals read as a plait.
        return group(
          `translate(${Math.cos(a) * 88} ${-58 + Math.sin(a) * 102}) rotate(${(a * 180) / Math.PI + (i % 2 ? 40 : 130)})`,
          oval(0, 0, 23, 13, [c[1], c[0]]),
        );
      }),
  ],
  curls: (c) => {
    // Both layers share these dice, and the back layer is built first. Swapping them or changing
    // its count would also move the front curls.
    const dice = chance(12);
    const puff = (n, r0, r1, y0) =>
      times(n, (i) => {
        // Runs from 0.86 to 2.14 times pi, more than half a circle, so the ends hang below the
        // centre: the back layer starts near (-90, 18) before the random shift. `n - 1` puts a
        // curl on both ends and requires at least two.
        const a = Math.PI * (0.86 + (i / (n - 1)) * 1.28);
        return circle(
          (Math.cos(a) * r0 + dice.between(-9, 9)).toFixed(1),
          (y0 + Math.sin(a) * r1 + dice.between(-9, 9)).toFixed(1),
          dice.between(24, 36).toFixed(1),
          [c[1], c[0]],
        );
      });
    return [puff(19, 100, 122, -34), puff(13, 74, 84, -58)];
  },
  // Six braids a side, with 13, 14 or 15 beads by turns so that the ends are uneven. Beads are 26
  // high but 19 apart and therefore overlap. In the parting lines the minus sign before the last
  // height is plain text, so the number after it must stay positive: it goes from 70 at the sides
  // to 106 in the middle.
  braids: (c) => [
    path("M-92 30C-108 -60 -94 -164 0 -168C94 -164 108 -60 92 30Z", c[0]) +
      [-1, 1]
        .map((side) =>
          times(6, (n) =>
            times(13 + (n % 3), (i) =>
              oval(
                (side * (70 + n * 10 + i * 1.6 + Math.sin(i / 4 + n) * 4)).toFixed(1),
                -30 + i * 19 + n * 3,
                6.6,
                13,
                [c[1], c[0]],
              ),
            ),
          ),
        )
        .join(""),
    lock(
      "M-82 -2C-100 -70 -92 -162 0 -168C92 -162 100 -70 82 -2C76 -56 50 -100 0 -108C-50 -100 -76 -56 -82 -2Z",
      c,
      4,
    ) +
      times(9, (i) =>
        line(`M${(i - 4) * 5} -164Q${(i - 4) * 22} -140 ${(i - 4) * 19} -${106 - Math.abs(i - 4) * 9}`, c[0], 3),
      ),
  ],
  spiky: (c) => [
    "",
    path(
      "M-84 -14L-108 -46L-90 -62L-116 -104L-84 -112L-92 -158L-50 -148L-38 -190L-4 -164L28 -196L42 -156L84 -168L78 -124L112 -112L90 -74L106 -44L82 -14C80 -52 70 -74 58 -86L34 -72L22 -94L-4 -74L-24 -98L-46 -76L-62 -86C-74 -66 -82 -50 -84 -14Z",
      [c[1], c[0]],
    ),
  ],
  // The tail belongs to the back layer and swings out to the right, so the head covers its root.
  tail: (c) => [
    lock("M40 -130C140 -150 170 -60 140 40C130 110 150 150 120 200C90 140 100 60 84 -10Z", c, 5),
    lock(CAP, c, 5),
  ],
};
