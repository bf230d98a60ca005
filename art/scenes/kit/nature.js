// Skies, weather, land and trees.
import { at, blurred, chance, circle, faded, glow, line, oval, path, rect, times } from "./draw.js";

/** The app's own sky: plum above, lavender at the horizon. */
export const NIGHT = ["#150c22", "#2b1942", "#5a3a7c", "#9c78b4", "#d6aecb"];

export const sky = (w, h, colors) => rect(0, 0, w, h, colors);

export function stars(w, h, count, seed = 7, color = "#f1e8ff") {
  const dice = chance(seed);
  return times(count, () => {
    const [x, y] = [dice.between(0, w), dice.between(0, h)];
    // The fourth power pulls rolls towards 0: a roll of 0.5 gives 0.06, so a radius of 0.59 and an
    // opacity near 0.3 before dimming.
    const bright = dice.next() ** 4;
    const dim = 1 - (y / h) ** 2 * 0.8;
    const star = circle(
      x.toFixed(1),
      y.toFixed(1),
      (0.5 + bright * 1.5).toFixed(2),
      color,
      `opacity="${((0.25 + bright * 0.75) * dim).toFixed(2)}"`,
    );
    // A roll has to pass about 0.93 for its fourth power to beat 0.75, so roughly one star in
    // fourteen gets a halo. It comes first in the string and so lies under the star.
    return bright > 0.75 ? glow(x, y, 11, color, 0.45) + star : star;
  });
}

export function moon(x, y, r, { color = "#f6efff", shade = "#cdb9ea", halo = "#b79af0", strength = 0.7 } = {}) {
  // Each sea is centre x, centre y and the two radii, as shares of `r`: at r = 100 the first sits
  // at (-38, -12) with radii 26 and 36.
  const seas = [
    [-0.38, -0.12, 0.26, 0.36],
    [-0.02, -0.44, 0.26, 0.15],
    [0.28, -0.1, 0.2, 0.22],
    [0.46, 0.26, 0.12, 0.14],
    [-0.12, 0.5, 0.1, 0.07],
  ];
  // With the default `shade` the seas get a darker lilac of their own; a custom `shade` paints
  // both them and the disc.
  const disc =
    circle(0, 0, r, [color, shade]) +
    blurred(
      r * 0.06,
      faded(
        0.35,
        ...seas.map(([sx, sy, rx, ry]) =>
          oval(sx * r, sy * r, rx * r, ry * r, shade === "#cdb9ea" ? "#a78fd0" : shade),
        ),
      ),
    );
  return glow(x, y, r * 7, halo, strength * 0.55) + glow(x, y, r * 2.6, color, strength * 0.6) + at(x, y, 1, disc);
}
/** The points of a skyline of hills: high `rough` makes peaks, low makes gentle hills. */
export function heights({ w, y, rise, seed, rough = 0.55, steps = 7 }) {
  const dice = chance(seed);
  let points = [0, 0].map(() => dice.between(-0.5, 0.5));
  let size = 1;
  for (let i = 0; i < steps; i++) {
    // Each pass keeps all points and puts a nudged midpoint between neighbours, so 2 points become
    // 3, 5, 9 and, after 7 steps, 129. The last point has no right neighbour and is kept alone.
    points = points.flatMap((p, n) =>
      n === points.length - 1 ? [p] : [p, (p + points[n + 1]) / 2 + dice.between(-0.5, 0.5) * size],
    );
    size *= rough;
  }
  return points.map((p, i) => [(i / (points.length - 1)) * w, y - p * rise]);
}

/**
 * What is left after `w`, `h` and `paint` goes on to `heights`, so `y`, `rise` and `seed` are
 * needed here too.
 */
export function ridge({ w, h, paint, ...hills }) {
  const top = heights({ w, ...hills })
    .map(([x, y]) => `L${x.toFixed(1)} ${y.toFixed(1)}`)
    .join("");
  return path(`M0 ${h}${top}L${w} ${h}Z`, paint);
}

/**
 * `x` is added to the seed, so pines with one seed still differ by place. It must be a number,
 * because a string would be joined to the seed.
 */
export function pine(x, y, h, color, seed = 1) {
  const dice = chance(seed + x);
  const tiers = 7;
  const half = (side) =>
    Array.from({ length: tiers }, (_, i) => {
      const t = (i + 1) / tiers;
      const out = h * 0.2 * t * dice.between(0.8, 1.15);
      return [
        `${(side * out).toFixed(1)} ${(-h * (1 - t) * 0.93 - h * 0.05).toFixed(1)}`,
        `${(side * out * 0.45).toFixed(1)} ${(-h * (1 - t) * 0.93 - h * 0.075).toFixed(1)}`,
      ];
    });
  // The right side runs down and the left one back up, so one line goes round the tree. Entries
  // are whole "x y" pairs, which is why the flat list can be reversed.
  const [right, left] = [half(1).flat(), half(-1).flat().reverse()];
  return at(x, y, 1, path(`M0 ${-h}L${right.join("L")}L${h * 0.025} 0L${-h * 0.025} 0L${left.join("L")}Z`, color));
}

/** A wood of pines that follows the hills it grows on. */
export function pines({ w, y, rise, seed, rough, count, tall, paint, from = 0, to = w }) {
  // Gives the same line as a `ridge` with these values. `steps` is not passed on, so a ridge with
  // its own `steps` would not match.
  const land = heights({ w, y, rise, seed, rough });
  const dice = chance(seed + 99);
  // Takes the nearest point, held within the list when x is off the picture. With 129 points over
  // 1280 units, x = 124 uses the point at 120.
  const ground = (x) => land[Math.min(land.length - 1, Math.max(0, Math.round((x / w) * (land.length - 1))))][1];
  return times(count, (i) => {
    // Each tree has its own slot: with 10 trees from 0 to 1000, tree 3 stands between 310 and 390.
    const x = from + ((i + dice.between(0.1, 0.9)) / count) * (to - from);
    // `toFixed` gives a string; multiplying by 1 makes it a number again for the seed sum in
    // `pine`. The foot sinks 12% of `tall` into the ground, which hides gaps on slopes.
    return pine(x.toFixed(1) * 1, ground(x) + tall * 0.12, tall * dice.between(0.55, 1.15), paint, i);
  });
}

/** A bare or leafy tree that grows by splitting its boughs. */
export function tree(x, y, size, color, { seed = 1, leaves, spread = 0.5, depth = 7, lean = 0 } = {}) {
  const dice = chance(seed);
  const boughs = [];
  const crown = [];
  const grow = (px, py, angle, length, width, level) => {
    const [qx, qy] = [px + Math.sin(angle) * length, py - Math.cos(angle) * length];
    boughs.push(
      line(
        `M${px.toFixed(1)} ${py.toFixed(1)}Q${((px + qx) / 2 + dice.between(-0.1, 0.1) * length).toFixed(1)} ${((py + qy) / 2).toFixed(1)} ${qx.toFixed(1)} ${qy.toFixed(1)}`,
        color,
        width.toFixed(1),
      ),
    );
    // Leaves grow on the last three levels. At depth 7 that is 224 of 255 boughs with 5 ovals
    // each, and one more level about doubles the output.
    if (leaves && level < 3)
      for (let i = 0; i < 5; i++) {
        const [away, round] = [() => dice.between(-0.045, 0.045) * size, size * dice.between(0.007, 0.018)];
        crown.push(
          oval(
            (qx + away()).toFixed(1),
            (qy + away()).toFixed(1),
            round.toFixed(1),
            (round * 0.72).toFixed(1),
            dice.pick(leaves),
          ),
        );
      }
    // The countdown ends at exactly 0, so `depth` must be a whole number of 0 or more.
    if (level === 0) return;
    for (const side of [-1, 1])
      grow(
        qx,
        qy,
        angle + side * dice.between(0.35, 1) * spread + lean * 0.1,
        length * dice.between(0.68, 0.84),
        width * 0.66,
        level - 1,
      );
  };
  grow(x, y, lean, size * 0.27, size * 0.06, depth);
  return boughs.join("") + crown.join("");
}

export function rain(w, h, count, { seed = 5, color = "#cfd8ff", lean = -0.18, length = 34, opacity = 0.28 } = {}) {
  const dice = chance(seed);
  return times(count, () => {
    const [x, y, l] = [dice.between(-40, w + 60), dice.between(-30, h), dice.between(0.4, 1.2) * length];
    return line(
      `M${x.toFixed(1)} ${y.toFixed(1)}l${(l * lean).toFixed(1)} ${l.toFixed(1)}`,
      color,
      dice.between(0.5, 1.4).toFixed(1),
      `opacity="${(dice.between(0.3, 1) * opacity).toFixed(2)}"`,
    );
  });
}

export function flakes(w, h, count, { seed = 5, color = "#ffffff", size = 2.2, opacity = 0.8 } = {}) {
  const dice = chance(seed);
  // Both layers roll the same dice, so a change to the sharp flakes also moves the soft ones. A
  // count of 60 draws 70 in all.
  const fall = (part, soft) => {
    const drops = times(part, () =>
      circle(
        dice.between(0, w).toFixed(1),
        dice.between(0, h).toFixed(1),
        (dice.between(0.3, 1) * size * (soft ? 2.6 : 1)).toFixed(1),
        color,
        `opacity="${(dice.between(0.25, 1) * opacity * (soft ? 0.5 : 1)).toFixed(2)}"`,
      ),
    );
    return soft ? blurred(2.4, drops) : drops;
  };
  return fall(count, false) + fall(Math.round(count / 6), true);
}

export const embers = (w, h, count, color = "#ffb46b", seed = 11) =>
  flakes(w, h, count, { color, seed, size: 1.6, opacity: 0.9 });

/** Broad strokes of light lying on water under a lamp or the moon. */
export function glitter(x, y, depth, width, color, { seed = 2, count = 46, strength = 0.8 } = {}) {
  const dice = chance(seed);
  return times(count, (i) => {
    // The power crowds strokes near `y`: the middle one of 46 lies at 0.35 of `depth`.
    const t = (i / count) ** 1.5;
    const half = width * (0.12 + t * 0.5) * dice.between(0.2, 1);
    return oval(
      (x + dice.between(-1, 1) * width * (0.08 + t * 0.35)).toFixed(1),
      (y + t * depth).toFixed(1),
      half.toFixed(1),
      (0.5 + t * 2.2).toFixed(1),
      color,
      `opacity="${(strength * dice.between(0.25, 0.9) * (1 - t * 0.6)).toFixed(2)}"`,
    );
  });
}

/** A row of waves with lit crests. */
export function waves({ w, h, y, tall, long, seed, paint, foam }) {
  const dice = chance(seed);
  let d = `M-40 ${y}`;
  // The body adds the step, so `long` must be above 0 for the loop to end. It runs past `w` so
  // that the last wave ends out of sight.
  for (let x = -40; x < w + long; ) {
    const [l, t] = [long * dice.between(0.7, 1.3), tall * dice.between(0.4, 1.2)];
    d += `C${(x + l * 0.35).toFixed(1)} ${(y - t * 0.1).toFixed(1)} ${(x + l * 0.5).toFixed(1)} ${(y - t).toFixed(1)} ${(x + l * 0.72).toFixed(1)} ${(y - t).toFixed(1)}S${(x + l * 0.86).toFixed(1)} ${y} ${(x + l).toFixed(1)} ${y}`;
    x += l;
  }
  // `d` is left open, so foam follows the crests alone; the filled copy adds the sides and bottom.
  return path(`${d}V${h}H-40Z`, paint) + (foam ? line(d, foam, 2.2, 'opacity=".55"') : "");
}

/** A band of distant stars across the sky. */
export const milkyWay = (w, h, turn, color, seed = 3) =>
  `<g transform="rotate(${turn} ${w / 2} ${h / 2})">${glow(w / 2, h / 2, w * 0.8, color, 0.55, 0.16)}${glow(w / 2, h / 2, w * 0.7, "#fff0f6", 0.3, 0.06)}<g transform="translate(0 ${h / 2 - 60})">${stars(w, 120, 420, seed)}</g></g>`;

export const gulls = (spots, color) =>
  spots
    .map(([x, y, s]) =>
      line(`M${x - 11 * s} ${y}q${6 * s} ${-8 * s} ${11 * s} 0q${5 * s} ${-8 * s} ${11 * s} 0`, color, 2.4 * s),
    )
    .join("");
