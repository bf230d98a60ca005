// Things that several stories share.
import { at, chance, glow, group, line, oval, path, rect, times } from "./draw.js";

/**
 * (x, y) is the middle of the doorstep. At scale 1 the walls are 80 wide and the chimney tops out
 * at 100. The glows come last so that they spill over the wall.
 */
export const cottage = (x, y, s, wall, roof, light = "#ffcf8a") =>
  at(
    x,
    y,
    s,
    rect(-40, -46, 80, 46, wall),
    path("M-50 -44L-30 -84H30L50 -44Z", roof),
    rect(18, -100, 12, 26, roof),
    rect(-28, -34, 14, 16, light),
    rect(14, -34, 14, 16, light),
    rect(-7, -30, 14, 30, "#2a1a24"),
    glow(-21, -26, 36, light, 0.6),
    glow(21, -26, 36, light, 0.6),
  );

/**
 * Without a `sail` the boat gets a cabin with two lit windows instead. The hull reaches 12 units
 * below `y`, so `y` works as a waterline. `hull` must be a single color because the cabin puts it
 * in a list of its own.
 */
export const boat = (x, y, s, hull, sail) =>
  at(
    x,
    y,
    s,
    path("M-60 -14H66L48 12H-44Z", hull),
    rect(-2, -96, 4, 84, "#2a1a24"),
    sail
      ? path("M4 -92Q46 -50 40 -22H4ZM-4 -84Q-36 -50 -34 -22H-4Z", sail)
      : rect(-26, -40, 40, 28, [hull, "#1c1426"]) +
          rect(-18, -34, 10, 10, "#ffcf8a") +
          rect(-2, -34, 10, 10, "#ffcf8a"),
  );

/**
 * The left wing; `dragonShadow` mirrors it for the right one, so the inner edge has to reach past
 * the middle for the body to cover the join.
 */
const WING =
  "M20 60C-60 -110 -220 -150 -330 -120C-270 -70 -262 -10 -280 60C-220 36 -180 52 -158 112C-110 80 -60 92 20 170Z";

/** Wings spread, head turned to the right. */
export const dragonShadow = (x, y, s, color) =>
  at(
    x,
    y,
    s,
    path(WING, color),
    group("scale(-1 1)", path(WING, color)),
    path(
      "M-46 240C-60 120 -66 40 -34 -40C-14 -92 34 -120 84 -112L112 -104L170 -80Q182 -70 170 -62L108 -60C78 -52 58 -30 52 20C46 100 52 170 60 240Z",
      color,
    ),
    path("M60 -108L-24 -150L40 -96ZM84 -110L22 -176L70 -104Z", color),
  );

/** Asleep on its side of the room, nose to the right. */
export const sleepingDragon = (x, y, s, color, wing) =>
  at(
    x,
    y,
    s,
    path(
      "M-250 60C-350 90 -420 40 -400 -30L-424 -26L-392 -74L-366 -26L-384 -30C-386 20 -330 40 -280 -10C-240 -90 -150 -140 -40 -136C60 -132 120 -84 150 -30C176 -56 216 -66 256 -54L330 -16Q350 0 332 16L250 34C210 60 160 66 110 60Z",
      color,
    ),
    times(9, (i) => path(`M${-190 + i * 36} ${-96 - Math.sin(((i + 1.6) / 10) * 3.14) * 42}l16 -26l12 24Z`, color)),
    path("M232 -54L176 -96L254 -62ZM252 -56L214 -112L276 -52Z", wing),
    path(
      "M-190 -10C-150 -120 -40 -170 70 -120C40 -104 34 -80 44 -46C8 -66 -20 -52 -30 -12C-66 -46 -100 -40 -116 6C-140 -20 -166 -22 -190 -10Z",
      wing,
    ),
    line("M276 -22q12 8 24 4", "#ffe08a", 4),
  );

export const books = (x, y, count, seed, spread = 150, tall = 90) => {
  const dice = chance(seed);
  return times(count, (i) => {
    const t = i / count;
    // Books climb and draw together as `i` grows. With the defaults the first lies within 150 of
    // the middle at `y`, and one halfway through the count lies within 90 and 45 higher. Later
    // books are painted over earlier ones, as in a real pile.
    const [bx, by] = [x + dice.between(-1, 1) * spread * (1 - t * 0.8), y - t * tall];
    return group(
      `translate(${bx.toFixed(1)} ${by.toFixed(1)}) rotate(${dice.between(-24, 24).toFixed(1)})`,
      rect(-24, -6, 48, 12, dice.pick(["#8a3f4a", "#4b5a8a", "#3f6a5c", "#a87a44", "#6d4a7c", "#b5563c"]), 'rx="2"'),
      rect(-22, 2, 44, 3, "#f0e0c4"),
    );
  });
};

export const goldHeap = (x, y, rx, ry, seed) => {
  const dice = chance(seed);
  return (
    path(
      `M${x - rx} ${y}Q${x - rx * 0.4} ${y - ry * 0.5} ${x - rx * 0.15} ${y - ry}Q${x} ${y - ry * 1.08} ${x + rx * 0.2} ${y - ry * 0.9}Q${x + rx * 0.5} ${y - ry * 0.4} ${x + rx} ${y}Z`,
      ["#ffe08a", "#c98a34", "#7a4424"],
    ) +
    times(Math.round(rx / 2.4), () => {
      // `t` is a coin's height in the heap, and its sideways range shrinks as `t` rises, which
      // keeps coins on the slope: halfway, it lies within 43% of `rx` at 40% of `ry`. The count
      // follows the width, so an `rx` of 120 gets 50 coins.
      const t = dice.next();
      return oval(
        (x + dice.between(-1, 1) * rx * (1 - t) * 0.86).toFixed(1),
        (y - t * ry * 0.8).toFixed(1),
        7,
        4,
        dice.pick(["#fff0b0", "#e9b24a", "#f7d072", "#b9782c"]),
      );
    })
  );
};
