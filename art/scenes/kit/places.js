// What people build: castles, towns, windows, shelves, lamps.
import { at, chance, circle, glow, inside, line, path, rect, times } from "./draw.js";
import { WARM } from "./lamps.js";

/** The outline of a window or door with a round (0) to pointed (1) head. */
export function archShape(x, y, w, h, point = 0.6) {
  // The height at which the straight sides end. The head depends on the width, not on the height:
  // at w = 100 it is 50 tall when round and 90 when pointed. `h` should be more than that, or the
  // sides have no length left.
  const spring = y - h + w * (0.5 + point * 0.4);
  const top = y - h;
  const bend = w * (0.28 - point * 0.2);
  return `M${x - w / 2} ${y}V${spring}C${x - w / 2} ${spring - w * 0.3} ${x - bend} ${top + w * 0.06 * point} ${x} ${top}C${x + bend} ${top + w * 0.06 * point} ${x + w / 2} ${spring - w * 0.3} ${x + w / 2} ${spring}V${y}Z`;
}

/** A tall window with stone bars; `view` is what is seen through it. */
export function archWindow(x, y, w, h, view, frame, { bars = 2, rows = 4, point = 0.7, thick = w * 0.05 } = {}) {
  // The outline serves twice, as the edge that cuts off the view and bars and as the stroked
  // frame. `frame` goes straight into an attribute, so it must be one color and not a list. An
  // empty `view` leaves bare stonework to lay over something already drawn. With 4 rows and h =
  // 490 the cross bars sit 90, 190, 290 and 390 above the sill.
  const outline = archShape(x, y, w, h, point);
  return `${inside(
    outline,
    view,
    times(bars, (i) => rect(x - w / 2 + ((i + 1) * w) / (bars + 1) - thick / 2, y - h, thick, h, frame)),
    times(rows, (i) => rect(x - w / 2, y - ((i + 0.9) * h) / (rows + 0.9) - thick / 2, w, thick * 0.8, frame)),
  )}<path d="${outline}" fill="none" stroke="${frame}" stroke-width="${thick * 2}"/>`;
}

const litWindow = (x, y, w, h, color = WARM, strength = 0.5) =>
  path(archShape(x, y, w, h, 0.4), color) + glow(x, y - h / 2, h * 2.2, color, strength);

/**
 * The foot is at height 0. `roof` can default to 1.5 times `w` because `w` is unpacked before it.
 */
function tower([x, w, h, roof = w * 1.5, lights = 0], paint, roofPaint, light) {
  const left = x - w / 2;
  const cap =
    path(
      `M${left - w * 0.16} ${-h}Q${x - w * 0.14} ${-h - roof * 0.4} ${x} ${-h - roof}Q${x + w * 0.14} ${-h - roof * 0.4} ${left + w * 1.16} ${-h}Z`,
      roofPaint,
    ) + line(`M${x} ${-h - roof}v${-w * 0.3}`, "#2a1b40", w * 0.04);
  const shade = path(`M${x + w * 0.12} ${-h}h${w * 0.38}v${h}h${-w * 0.38}Z`, "#120a1e", 'opacity=".22"');
  // Windows alternate left and right on the way down, 0.85 of the width apart. For w = 44 their
  // sills are 39.6, 77 and 114.4 below the wall's top.
  const windows = times(lights, (i) =>
    litWindow(x + ((i % 2) - 0.5) * w * 0.3, -h + w * (0.9 + i * 0.85), w * 0.13, w * 0.34, light, 0.42),
  );
  // `roofPaint` must be a list, since a plain string would yield its first character here.
  return (
    cap + rect(left, -h, w, h, paint) + rect(left - w * 0.1, -h, w * 1.2, w * 0.16, roofPaint[0]) + shade + windows
  );
}

/**
 * Teeth repeat every 1.8 tooth widths: a wall of 170 with teeth of 5 gets 18. Each is one unit
 * taller than it shows, so it overlaps the wall and leaves no seam.
 */
const battlements = (x, y, w, h, paint, tooth = 7) =>
  rect(x, y - h, w, h, paint) +
  times(Math.floor(w / (tooth * 1.8)), (i) =>
    rect(x + i * tooth * 1.8 + tooth * 0.4, y - h - tooth, tooth, tooth + 1, Array.isArray(paint) ? paint[0] : paint),
  );

/** A castle standing on (x, y): towers are [x, width, height, roof height, lit windows], from back to front. */
export const castle = (
  x,
  y,
  scale,
  { back, walls, front },
  { paint = ["#3a2857", "#221638"], roof = ["#54407a", "#2a1b45"], light = WARM } = {},
) => {
  const towers = (list) => list.map((t) => tower(t, paint, roof, light)).join("");
  return at(
    x,
    y,
    scale,
    towers(back),
    walls.map(([wx, w, h]) => battlements(wx - w / 2, 0, w, h, paint, 5)).join(""),
    towers(front),
    path(archShape(6, 0, 26, 40, 0.4), "#150c22"),
    glow(6, -12, 40, light, 0.5),
  );
};

/**
 * Sizes are in units before scaling. The tallest tower is 262 plus a roof of 92, so it rises 354
 * at scale 1. Walls are [middle x, width, height].
 */
export const GREAT_CASTLE = {
  back: [
    [-30, 30, 172, 58, 2],
    [40, 34, 186, 62, 2],
    [0, 44, 262, 92, 3],
    [84, 24, 150, 46, 1],
    [-74, 24, 148, 46, 1],
  ],
  walls: [
    [0, 170, 112],
    [-90, 90, 74],
    [104, 100, 70],
  ],
  front: [
    [-62, 32, 138, 54, 2],
    [66, 36, 152, 60, 2],
    [-134, 30, 98, 46, 1],
    [152, 32, 94, 48, 1],
    [-22, 20, 92, 34, 1],
    [34, 20, 92, 34, 1],
  ],
};

/** A street or far town: flat roofs, gables and chimneys, some windows lit. */
export function town({
  x = 0,
  y,
  w,
  seed,
  tall = [60, 160],
  wide = [34, 80],
  paint,
  light = WARM,
  lit = 0.35,
  gables = 0.4,
  pane = 6,
}) {
  const dice = chance(seed);
  let left = x;
  let houses = "";
  // The test looks at a house's left edge, so the last one may run past the end. Widths must be
  // above 0 or the loop would not advance.
  while (left < x + w) {
    const [hw, hh] = [dice.between(...wide), dice.between(...tall)];
    houses += rect(left.toFixed(1), (y - hh).toFixed(1), (hw + 1).toFixed(1), hh.toFixed(1), paint);
    // With the default 0.4, about 40% of houses get a gable, 36% a chimney and 24% stay flat,
    // since the chimney roll happens when the gable roll fails.
    if (dice.next() < gables)
      houses += path(
        `M${left - 3} ${y - hh + 1}L${left + hw / 2} ${y - hh - hw * dice.between(0.3, 0.6)}L${left + hw + 3} ${y - hh + 1}Z`,
        Array.isArray(paint) ? paint[0] : paint,
      );
    else if (dice.next() < 0.6)
      houses += rect(left + hw * dice.between(0.1, 0.7), y - hh - 14, 6, 16, Array.isArray(paint) ? paint[0] : paint);
    // A house 60 by 100 with panes of 6 has 4 columns and 5 rows. Each place rolls against `lit`,
    // and dark windows are not drawn at all.
    for (let wx = left + pane; wx < left + hw - pane * 1.4; wx += pane * 2)
      for (let wy = y - hh + pane * 1.6; wy < y - pane * 2; wy += pane * 2.7)
        if (dice.next() < lit)
          houses += rect(
            wx.toFixed(1),
            wy.toFixed(1),
            pane,
            pane * 1.5,
            light,
            `opacity="${dice.between(0.35, 1).toFixed(2)}"`,
          );
    left += hw;
  }
  return houses;
}

/** Shelves full of books, drawn from the top left corner. */
export function shelves(
  x,
  y,
  w,
  h,
  {
    rows = 5,
    seed = 1,
    wood = "#24152c",
    colors = ["#6d4460", "#4b3a6b", "#7b5a4a", "#3c4f66", "#8a6a8e", "#51344f"],
    fill = 0.92,
    thick = 5,
  } = {},
) {
  const dice = chance(seed);
  const row = h / rows;
  return (
    rect(x, y, w, h, "#150c1c") +
    times(rows, (i) => {
      const floor = y + (i + 1) * row;
      let left = x + 2;
      let books = "";
      while (left < x + w - 8) {
        const [bw, bh] = [dice.between(0.09, 0.2) * row, row * dice.between(0.58, 0.86)];
        // A failed roll leaves a gap, and a book that would cross the right side is dropped.
        // `left` moves on in both cases, so the loop still ends.
        if (dice.next() < fill && left + bw < x + w) {
          const color = dice.pick(colors);
          books += rect(
            left.toFixed(1),
            (floor - bh - thick).toFixed(1),
            (bw - 0.8).toFixed(1),
            bh.toFixed(1),
            color,
            `opacity="${dice.between(0.55, 1).toFixed(2)}"`,
          );
          if (dice.next() < 0.35)
            books += rect(
              left.toFixed(1),
              (floor - bh * 0.8 - thick).toFixed(1),
              (bw - 0.8).toFixed(1),
              1.6,
              "#e2c48a",
              'opacity=".6"',
            );
        }
        left += bw;
      }
      return books + rect(x, floor - thick, w, thick, wood);
    }) +
    rect(x - thick, y, thick, h, wood) +
    rect(x + w, y, thick, h, wood)
  );
}

/**
 * `hours` is a decimal time: 9.1 is 9:06, as the fraction drives the minute hand. Pass null for a
 * face without hands; 0 means twelve o'clock.
 */
export const clock = (
  x,
  y,
  r,
  { face = "#f1e4cf", rim = "#8c6a45", ink = "#2b1a2e", hours = 9.1, strength = 0 } = {},
) => {
  const hand = (turn, length, width) =>
    line(
      `M${x} ${y}L${x + Math.sin(turn * Math.PI * 2) * r * length} ${y - Math.cos(turn * Math.PI * 2) * r * length}`,
      ink,
      width,
    );
  return (
    (strength ? glow(x, y, r * 2.6, face, strength) : "") +
    circle(x, y, r * 1.12, rim) +
    circle(x, y, r, [face, "#bfa6a8"]) +
    times(12, (i) =>
      circle(x + Math.sin((i / 6) * Math.PI) * r * 0.8, y - Math.cos((i / 6) * Math.PI) * r * 0.8, r * 0.05, ink),
    ) +
    (hours === null ? "" : hand(hours / 12, 0.5, r * 0.09) + hand(hours % 1, 0.74, r * 0.055)) +
    circle(x, y, r * 0.07, ink)
  );
};
