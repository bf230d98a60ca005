// What a portrait may add to a face: beards, glasses, hats, crowns.
import { blurred, chance, circle, line, oval, path, rect, times } from "./draw.js";

/**
 * Entries that take `p` read its `hair` pair or its `accent`; the rest use fixed colours. Pieces
 * joined later lie on top, so their order matters.
 */
export const EXTRAS = {
  beard: (p) =>
    path(
      "M-76 -6C-76 40 -66 82 -36 112C-16 128 16 128 36 112C66 82 76 40 76 -6C66 22 52 40 30 40C14 34 -14 34 -30 40C-52 40 -66 22 -76 -6Z",
      [p.hair[1], p.hair[0]],
    ) + path("M-20 58Q0 50 20 58Q0 66 -20 58Z", "#8d4a50"),
  stubble: () =>
    blurred(
      5,
      path("M-66 20C-60 66 -36 104 0 106C36 104 60 66 66 20C40 46 -40 46 -66 20Z", "#3a2333", 'opacity=".35"'),
    ),
  // The lenses reach from 9 to 59 on either side (34 ± 25). The bridge and the arms start at
  // exactly these x values, so a new lens size or distance needs new line ends too.
  glasses: () =>
    [-1, 1]
      .map((s) => oval(s * 34, -4, 25, 21, "#fff6dc", 'fill-opacity=".14" stroke="#e2b765" stroke-width="4"'))
      .join("") + line("M-9 -8Q0 -14 9 -8M-59 -8L-78 -16M59 -8L78 -16", "#e2b765", 4),
  earrings: () =>
    [-1, 1].map((s) => circle(s * 79, 24, 5, "#f0cf8a") + path(`M${s * 79} 28l7 18l-7 9l-7 -9Z`, "#f0cf8a")).join(""),
  circlet: () => line("M-78 -74Q0 -104 78 -74", "#f0cf8a", 6) + path("M0 -104l11 15l-11 19l-11 -19Z", "#b7e3f5"),
  goldcrown: () =>
    path("M-70 -126L-82 -196L-46 -164L-26 -210L0 -170L26 -210L46 -164L82 -196L70 -126Q0 -150 -70 -126Z", [
      "#fbe3a4",
      "#b5803f",
    ]) + circle(0, -152, 8, "#b23a5e"),
  scarf: (p) =>
    path("M-88 -48C-104 -150 -50 -178 0 -180C50 -178 104 -150 88 -48C66 -96 -66 -96 -88 -48Z", p.accent) +
    line("M-84 -72C-56 -122 56 -122 84 -72M-74 -118C-40 -152 40 -152 74 -118", "#fff", 3, 'opacity=".25"') +
    path("M70 -110q52 -34 62 4q-10 18 -44 20q34 18 24 42q-34 -6 -50 -50Z", p.accent),
  cap: (p) =>
    path("M-96 -76C-90 -150 -60 -186 0 -188C60 -186 90 -150 96 -76Q0 -108 -96 -76Z", p.accent) +
    path("M-92 -84Q0 -118 92 -84L104 -58Q0 -92 -104 -58Z", "#1c1026") +
    line("M-92 -88Q0 -122 92 -88", "#f0cf8a", 5),
  // The gold trim repeats the lower edge of the hat in the opposite direction. Change both curves
  // together, or the trim leaves the brim.
  tricorne: (p) =>
    path(
      "M-150 -104C-100 -130 -84 -200 0 -204C84 -200 100 -130 150 -104C80 -120 40 -88 0 -86C-40 -88 -80 -120 -150 -104Z",
      p.accent,
    ) +
    line("M-150 -104C-80 -120 -40 -88 0 -86C40 -88 80 -120 150 -104", "#f0cf8a", 6) +
    path("M70 -170q60 -60 110 -30q-40 2 -50 30q-20 30 -60 36Z", "#f5ead9"),
  // The strap goes first. The lenses end 5 from the middle on both sides, so a gap of 10 lets it
  // show as the bridge.
  goggles: () =>
    rect(-86, -112, 172, 20, "#3a2438") +
    [-1, 1]
      .map(
        (s) => oval(s * 36, -104, 31, 25, ["#d79b58", "#6b4530"]) + oval(s * 36, -104, 21, 16, ["#bdf3ee", "#3f8d98"]),
      )
      .join(""),
  horns: () =>
    [-1, 1]
      .map(
        (s) =>
          `<g transform="scale(${s} 1)">${path("M-54 -138C-96 -150 -120 -196 -104 -238C-88 -200 -62 -180 -26 -158Z", ["#f3d9a8", "#8a5a4a"])}</g>`,
      )
      .join(""),
  // Petals sit 1.257 radians apart, a fifth of a turn, and the centre covers their inner ends.
  // Colours repeat after three flowers, so the fourth has the first colour again.
  flowers: () =>
    [
      [-74, -100],
      [-52, -130],
      [-22, -148],
      [12, -152],
      [44, -140],
      [70, -112],
    ]
      .map(
        ([x, y], i) =>
          times(5, (n) =>
            circle(
              x + Math.cos(n * 1.257) * 9,
              y + Math.sin(n * 1.257) * 9,
              8,
              ["#fff3f7", "#e9b4d8", "#f7d9a8"][i % 3],
            ),
          ) + circle(x, y, 5, "#f0b85a"),
      )
      .join(""),
  // Four columns, with the odd ones 4 lower. For i = 5 that is column 1, row 1: x = -66 + 9 = -57
  // and y = -40 + 13 + 4 = -23.
  scales: (p) =>
    times(14, (i) =>
      oval(-66 + (i % 4) * 9, -40 + Math.floor(i / 4) * 13 + (i % 2) * 4, 5, 6, p.accent, 'opacity=".55"'),
    ),
  veil: (p) =>
    path("M-72 14Q0 40 72 14C68 66 40 108 0 110C-40 108 -68 66 -72 14Z", p.accent, 'opacity=".85"') +
    line("M-72 14Q0 40 72 14", "#f0cf8a", 4),
  freckles: () => {
    // Made anew in each call, so the freckles stay put from one drawing to the next. A freckle
    // takes three numbers in a fixed order: side, distance from the middle, height. One more draw
    // in between would move the others.
    const dice = chance(4);
    return times(22, () =>
      circle((dice.next() < 0.5 ? -1 : 1) * dice.between(12, 54), dice.between(12, 36), 2, "#a05a48", 'opacity=".5"'),
    );
  },
};
