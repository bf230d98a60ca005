// What the people of the portraits wear.
import { circle, glow, group, line, oval, path, rect, times } from "./draw.js";

/**
 * Outline from the neck over both shoulders down to y = 560. `broad` scales the width but leaves
 * the neck at 40 either side, so collars with fixed numbers still fit: 1 ends at ±216 and 1.08 at
 * about ±233. `low` moves the shoulder points down and leaves neck and foot where they are.
 */
const shoulders = (broad, low = 0) =>
  `M-40 128C-50 164 ${-96 * broad} ${166 + low} ${-146 * broad} ${190 + low}C${-196 * broad} ${216 + low} ${-204 * broad} 330 ${-216 * broad} 560H${216 * broad}C${204 * broad} 330 ${196 * broad} ${216 + low} ${146 * broad} ${190 + low}C${96 * broad} ${166 + low} 50 164 40 128Z`;

/** `c` is [dark, light, trim]. */
export const CLOTHES = {
  // Painted from the body outwards: cloth, shirt, lapels, their edges, then the piece at the neck
  // in the trim colour. The left lapel runs from light to dark while the right one is plain dark,
  // which puts that side in shade. The edge line repeats the lapel points and has to move with
  // them.
  coat: (c, b) =>
    path(shoulders(b), [c[1], c[0]]) +
    path("M-44 150L0 330L44 150L20 132H-20Z", "#e9dfe6") +
    path("M-50 138L-96 204L-60 226L-74 250L0 400V330Z", [c[1], c[0]]) +
    path("M50 138L96 204L60 226L74 250L0 400V330Z", c[0]) +
    line("M-50 138L-96 204L-60 226L-74 250L0 400M50 138L96 204L60 226L74 250L0 400", "#0d0716", 3, 'opacity=".4"') +
    path("M-12 178H12L18 196L8 330L0 350L-8 330L-18 196Z", c[2]),
  // The collar ribs lean outwards from an upright middle one: (i - 5) * 1.6 gives -8 at i = 0, 0
  // at i = 5 and 8 at i = 10. The folds below spread as they fall, because their spacing grows
  // from 46 * b to 50 * b.
  jersey: (c, b) =>
    path(shoulders(b), [c[1], c[0]]) +
    path("M-56 118Q0 150 56 118L66 176Q0 214 -66 176Z", [c[1], c[0]]) +
    times(11, (i) => line(`M${-50 + i * 10} 134l${(i - 5) * 1.6} 52`, "#0d0716", 3, 'opacity=".25"')) +
    times(9, (i) =>
      line(
        `M${-190 * b + i * 46 * b} 250Q${-190 * b + i * 46 * b + (i - 4) * 6} 400 ${-200 * b + i * 50 * b} 560`,
        c[2],
        3,
        'opacity=".25"',
      ),
    ),
  // Wears the jersey underneath, in fixed colours and at 0.8 of the width so that it stays within
  // the coat; `c` colours the coat alone. The two halves end 30 from the middle at the foot, and
  // the jersey shows through that gap. `CLOTHES` is read when the entry is called, by which time
  // the object exists.
  oilskin: (c, b) =>
    CLOTHES.jersey(["#22304d", "#43597c", "#9db4d6"], b * 0.8) +
    [-1, 1]
      .map(
        (s) =>
          `<g transform="scale(${s} 1)">${path(`M-52 128C-70 166 ${-100 * b} 164 ${-152 * b} 188C${-204 * b} 216 ${-212 * b} 330 ${-224 * b} 560H-30C-30 420 -66 260 -52 128Z`, [c[1], c[0]])}${path("M-52 120C-96 150 -120 190 -104 226L-52 250C-60 210 -58 160 -52 120Z", c[2])}</g>`,
      )
      .join("") +
    times(3, (i) => circle(-44, 320 + i * 70, 8, "#e5c98f")),
  uniform: (c, b) =>
    path(shoulders(b), [c[1], c[0]]) +
    path("M-50 112Q0 146 50 112L56 172Q0 202 -56 172Z", [c[1], c[0]]) +
    line("M-54 164Q0 194 54 164M-50 116Q0 148 50 116", c[2], 4) +
    times(5, (i) => circle(-34, 226 + i * 62, 9, [c[2], "#7a5a3a"]) + circle(34, 226 + i * 62, 9, [c[2], "#7a5a3a"])) +
    [-1, 1]
      .map((s) => path(`M${s * 88 * b} 170L${s * 150 * b} 190L${s * 184 * b} 226L${s * 96 * b} 202Z`, c[2]))
      .join(""),
  // The bare shoulders are painted first, in the skin colours, and the dress covers them from the
  // neckline down. The trim line copies the start of the dress outline, so both need the same
  // change.
  gown: (c, b, skin) =>
    path(shoulders(b * 0.9), [skin[0], skin[1]]) +
    path(
      `M${-146 * b} 200C-110 270 -56 290 0 276C56 290 110 270 ${146 * b} 200C${184 * b} 236 ${188 * b} 340 ${204 * b} 560H${-204 * b}C${-188 * b} 340 ${-184 * b} 236 ${-146 * b} 200Z`,
      [c[1], c[0]],
    ) +
    line(`M${-146 * b} 200C-110 270 -56 290 0 276C56 290 110 270 ${146 * b} 200`, c[2], 5) +
    line("M-60 176Q-20 190 -8 206M60 176Q20 190 8 206", "#3a1d45", 4, 'opacity=".25"') +
    times(7, (i) =>
      line(`M${(i - 3) * 26} 300Q${(i - 3) * 40} 420 ${(i - 3) * 52} 560`, "#0d0716", 4, 'opacity=".18"'),
    ),
  // Like the gown, it lays cloth over skin. The neckline runs to a point at x = 10, a little off
  // the middle, and the wide trim repeats these three points.
  robe: (c, b, skin) =>
    path(shoulders(b * 0.92), [skin[0], skin[1]]) +
    path(
      `M${-60 * b} 156L10 350L${70 * b} 156C${120 * b} 166 ${176 * b} 190 ${192 * b} 290L${216 * b} 560H${-216 * b}L${-192 * b} 290C${-176 * b} 190 ${-120 * b} 166 ${-60 * b} 156Z`,
      [c[1], c[0]],
    ) +
    line(`M${-60 * b} 156L10 350L${70 * b} 156`, c[2], 10) +
    times(8, (i) =>
      line(`M${-170 + i * 48} 240Q${-180 + i * 52} 400 ${-200 + i * 58} 560`, "#0d0716", 5, 'opacity=".16"'),
    ),
  apron: (c, b) =>
    path(shoulders(b), ["#efe3da", "#a98f98"]) +
    path("M-46 140L0 210L46 140L70 156L20 250L0 240L-20 250L-70 156Z", "#fff6ec") +
    path("M-96 300Q0 276 96 300L120 560H-120Z", [c[1], c[0]]) +
    line("M-92 304L-70 160M92 304L70 160", c[1], 13),
  // The neck ring is built from back to front: pale rim, dark opening, then the neck rising out of
  // it. The chest lamp and its glow come last, since the glow lightens what is already painted.
  suit: (c, b) =>
    path(shoulders(b * 1.08), [c[1], c[0]]) +
    oval(0, 172, 104, 40, ["#f0e6ee", "#79688e"]) +
    oval(0, 164, 82, 27, "#1a1026") +
    path("M-42 90H42V168Q0 186 -42 168Z", "#2a1b3a") +
    [-1, 1]
      .map(
        (s) =>
          rect(s * 130 * b - 26, 252, 52, 32, c[2], 'rx="5"') +
          line(`M${s * 84} 206Q${s * 96} 380 ${s * 92} 560`, "#0d0716", 5, 'opacity=".3"'),
      )
      .join("") +
    circle(0, 300, 17, "#8be0d8") +
    glow(0, 300, 60, "#8be0d8", 0.5),
  // The fur edge follows part of a sine wave: x is -62 at the top, about -102 at i = 6 and about
  // -68 at the end. The lapel is painted after it and hides its inner side. Both are drawn for one
  // side and mirrored. The dashed fastening starts at 316, where the lapels end.
  jacket: (c, b) =>
    path(shoulders(b * 1.05), [c[1], c[0]]) +
    path("M-44 140L0 300L44 140V120H-44Z", "#2a1b33") +
    [-1, 1]
      .map((side) =>
        group(
          `scale(${side} 1)`,
          times(13, (i) => circle(-62 - Math.sin(i / 4) * 40, 128 + i * 12, 15, c[2])),
          path("M-40 108C-72 116 -112 170 -104 226L-66 286L-4 316C-34 250 -52 180 -40 108Z", [c[2], "#b08a78"]),
        ),
      )
      .join("") +
    line("M0 316V560", "#e8d6c0", 5, 'stroke-dasharray="7 6"'),
  // Three shoulder plates a side, with inner corners at y = 186, 226 and 266. Lower plates are
  // painted later and so overlap the ones above.
  armour: (c, b) =>
    path(shoulders(b), [c[1], c[0]]) +
    path("M-52 118Q0 146 52 118L62 180Q0 214 -62 180Z", [c[2], c[0]]) +
    [-1, 1]
      .map(
        (s) =>
          `<g transform="scale(${s} 1)">${times(3, (i) => path(`M${-72 - i * 8} ${186 + i * 40}C${-110 * b} ${152 + i * 36} ${-186 * b} ${176 + i * 36} ${-212 * b} ${252 + i * 46}C${-176 * b} ${240 + i * 40} -120 ${240 + i * 36} ${-72 - i * 8} ${186 + i * 40}Z`, [c[2], c[0]]))}</g>`,
      )
      .join("") +
    line("M0 214V560", c[2], 4, 'opacity=".6"'),
};
