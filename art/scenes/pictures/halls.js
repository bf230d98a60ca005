// Two great halls: one empty under the moon, one full of candles and rivals.
import { at, beam, circle, glow, line, mist, oval, path, times } from "../kit/draw.js";
import { floorLight, hall } from "../kit/hall.js";
import { candle, chandelier, lantern } from "../kit/lamps.js";
import { moon, NIGHT, ridge, sky, stars } from "../kit/nature.js";
import { figure } from "../kit/people.js";
import { archShape, archWindow } from "../kit/places.js";

/** Moon, hills and a lake: the view from the hall's great window and from several others. */
function nightView(w, h, { moonAt = [w / 2, h * 0.3], size = h * 0.09, seed = 3 } = {}) {
  // All sizes come from the w and h given, so the same view fits a small far window. Nothing is
  // clipped here. The nearer hills take seed + 4 to get an outline of their own.
  return (
    sky(w, h, NIGHT) +
    stars(w, h * 0.7, 120, seed) +
    moon(...moonAt, size) +
    mist({ y: h * 0.25, w, h: h * 0.5, color: "#dcbcf2", strength: 0.5, seed }) +
    ridge({ w, h, y: h * 0.74, rise: h * 0.3, seed, paint: ["#6b4f96", "#8f70b0"] }) +
    ridge({ w, h, y: h * 0.86, rise: h * 0.2, seed: seed + 4, paint: ["#33204f", "#4c3570"] })
  );
}

/**
 * The kit's hall calls end and between with boxes, and nearly everything here is sized as a share
 * of its box, so it shrinks with distance.
 */
export function moonlitHall(w, h) {
  // A box gives its middle as x and its bottom as floor, but the view is drawn from its top left
  // corner. For x 600, w 200, floor 400 and h 300 the corner is 500, 100, and the moon's place
  // counts from there.
  const view = (box) =>
    at(
      box.x - box.w / 2,
      box.floor - box.h,
      1,
      nightView(box.w, box.h, { moonAt: [box.w / 2, box.h * 0.36], size: box.w * 0.15 }),
    );
  // The mist is added after the hall's whole string, so it veils the arches, lanterns and figure
  // as well.
  return (
    hall({
      w,
      h,
      eye: h * 0.6,
      arches: 6,
      drop: h * 0.42,
      tall: h * 1.04,
      wide: w * 1.02,
      shrink: 0.7,
      far: "#5d4488",
      near: "#120a1e",
      floor: ["#8a6bb0", "#3d2a5e", "#170d26"],
      // The view is painted first, so the window gets an empty string as its content and adds only
      // its frame. The glow comes last to spill over the bars.
      end: (box) =>
        view(box) +
        archWindow(box.x, box.floor - box.h * 0.02, box.w * 0.9, box.h * 0.95, "", "#2c1c46", {
          bars: 2,
          rows: 4,
          thick: box.w * 0.024,
        }) +
        glow(box.x, box.floor - box.h * 0.6, box.w * 1.8, "#c9a8ff", 0.5),
      // Bays 0 to 4 get light on the floor, even ones also get lanterns, 1 to 4 a beam, and bay 2
      // the lone figure. Each choice needs its brackets: + binds tighter than ?:, so without them
      // the strings after it would join its last branch.
      between: (i, box) =>
        i > 4
          ? ""
          : (i % 2 === 0
              ? [-1, 1]
                  .map((side) =>
                    lantern(box.x + side * box.w * 0.4, box.floor - box.h * 0.56, box.w * 0.045, {
                      cord: box.h * 0.2,
                      light: "#ffc48f",
                      strength: 0.55,
                    }),
                  )
                  .join("")
              : "") +
            (i > 0
              ? beam(
                  box.x - box.w * 0.44,
                  box.floor - box.h * 0.82,
                  box.h * 0.86,
                  box.w * 0.05,
                  box.w * 0.24,
                  "#cdb2ff",
                  0.3,
                  box.w * 0.42,
                )
              : "") +
            floorLight({ ...box, x: box.x - box.w * 0.02 }, "#d9c2ff", 0.3) +
            (i === 2
              ? figure(box.x + box.w * 0.1, box.floor + 4, box.h * 0.24, "gown", "#150c22", {
                  wear: ["hair"],
                  rim: "#bfa2ea",
                })
              : ""),
    }) + mist({ y: h * 0.6, w, h: h * 0.3, color: "#c6a8ea", strength: 0.3, seed: 12 })
  );
}

/** The near table of a feast, from edge to edge. */
function feast(w, y, h) {
  // These helpers take y from feast and draw around a foot at 0, 0, so scaling keeps things
  // standing on the table. The wine starts 4 units below the rim.
  const goblet = (x, s) =>
    at(
      x,
      y + 10,
      s,
      path("M-9 -44H9Q9 -24 2 -20V-5L9 0H-9L-2 -5V-20Q-9 -24 -9 -44Z", ["#f3cf94", "#8a5a4a"]),
      path("M-8 -40H8Q7 -30 0 -28Q-7 -30 -8 -40Z", "#7a1f3d"),
    );
  // Fruit comes before the bowl, whose front then hides the lower parts. The colours are picked by
  // the fruit's index, so a sixth fruit needs a sixth colour.
  const bowl = (x, s) =>
    at(
      x,
      y + 8,
      s,
      [
        [-18, -26],
        [0, -30],
        [18, -26],
        [-9, -40],
        [10, -41],
      ]
        .map(([fx, fy], i) => circle(fx, fy, 12, ["#c9506a", "#e0a35c", "#8d3f6a", "#d9784f", "#a8405e"][i]))
        .join(""),
      path("M-36 -22H36Q30 0 8 2V8H-8V2Q-30 0 -36 -22Z", ["#e9c08a", "#7c4a4a"]),
    );
  // The three candles stand on the ends of the drawn arms, at 0, -96 and 34, -88 to either side.
  // Change both together.
  const stand = (x, s) =>
    at(
      x,
      y + 8,
      s,
      line("M0 0V-96M-34 -88Q-34 -62 0 -62Q34 -62 34 -88", "#c79a62", 5),
      oval(0, 0, 20, 5, "#a87a50"),
      candle(0, -96, 30, { strength: 0.55 }),
      candle(-34, -88, 26, { strength: 0.4 }),
      candle(34, -88, 26, { strength: 0.4 }),
    );
  // The cloth fills everything from y down to h. Nine folds then share the width: at w 900 the
  // first runs from 0 to 100, and its upper edge sinks from y + 26 to y + 50, half way to its
  // control point.
  return (
    path(`M0 ${y}H${w}V${h}H0Z`, ["#d8b4a6", "#8f5f6c", "#3c1d38"]) +
    times(9, (i) =>
      path(
        `M${(i * w) / 9} ${y + 26}Q${((i + 0.5) * w) / 9} ${y + 74} ${((i + 1) * w) / 9} ${y + 26}L${((i + 1) * w) / 9} ${y + 34}Q${((i + 0.5) * w) / 9} ${y + 84} ${(i * w) / 9} ${y + 34}Z`,
        "#7c4a5c",
        'opacity=".6"',
      ),
    ) +
    [0.05, 0.3, 0.42, 0.63, 0.77, 0.96].map((t, i) => goblet(w * t, 0.9 + (i % 2) * 0.15)).join("") +
    bowl(w * 0.36, 1) +
    bowl(w * 0.7, 1.1) +
    stand(w * 0.14, 1.15) +
    stand(w * 0.86, 1.15) +
    bowl(w * 0.23, 0.8)
  );
}

/**
 * The order matters at the end: the two near figures stand at 0.98 of h, and the table from 0.86
 * down is painted over their lower parts.
 */
export function royalBanquet(w, h) {
  // Here x is a share of the whole picture, not of the bay's box. Heights vary with x instead of
  // by chance: 0.42 * 37 is 15.54, so that dancer gets 0.94 + 0.054 = 0.994 of tall.
  const dancers = (floor, tall, color, spots) =>
    spots
      .map(([x, kind, wear, from]) =>
        figure(w * x, floor, tall * (0.94 + ((x * 37) % 1) * 0.1), kind, color, { wear, rim: "#ffbe8a", from }),
      )
      .join("");
  return (
    hall({
      w,
      h,
      eye: h * 0.52,
      arches: 5,
      drop: h * 0.42,
      tall: h * 1.16,
      wide: w * 0.96,
      shrink: 0.68,
      point: 0.35,
      far: "#9a6478",
      near: "#1f0e22",
      floor: ["#b07a78", "#6a3a50", "#2b1430"],
      end: (box) => {
        // Three windows, the middle one taller because i is 0 there. With a box 1000 wide their
        // centres are 300 apart and each is 220 wide, which leaves 80 of wall between them.
        const panes = [-1, 0, 1].map((i) => [
          box.x + i * box.w * 0.3,
          box.floor - box.h * 0.26,
          box.w * 0.22,
          box.h * (i ? 0.5 : 0.62),
        ]);
        // The wall is a rectangle and the window arches in one path. With evenodd the arches
        // become holes that show the night view. Windows must not overlap, because the shared part
        // would be filled again. Both the frames and the holes use panes, so they stay in line.
        return (
          at(
            box.x - box.w / 2,
            box.floor - box.h,
            1,
            nightView(box.w, box.h, { moonAt: [box.w * 0.5, box.h * 0.3], size: box.w * 0.07, seed: 8 }),
          ) +
          panes.map((pane) => archWindow(...pane, "", "#4a2b45", { bars: 1, rows: 3 })).join("") +
          `<path d="M${box.x - box.w / 2} ${box.floor - box.h}h${box.w}v${box.h}h${-box.w}Z${panes.map((pane) => archShape(...pane, 0.7)).join("")}" fill="#7a4d66" fill-rule="evenodd"/>` +
          glow(box.x, box.floor - box.h * 0.1, box.w * 0.8, "#ffca8c", 0.55)
        );
      },
      // A higher i is a nearer bay, so dancers grow from 0.2 of h in bay 1 to 0.29 in bay 2, over
      // the crowned figure in bay 0. Banners hang in bays 1 to 3, and chandeliers only in 1 and 3,
      // to keep the middle open.
      between: (i, box) =>
        (i === 0
          ? path(`M${box.x - 26} ${box.floor}v-84l26 -26l26 26v84Z`, ["#8d2f4c", "#4a1835"]) +
            figure(box.x, box.floor, 74, "cloak", "#2c1230", { wear: ["crown"], rim: "#ffbf86" })
          : "") +
        (i === 1
          ? dancers(box.floor, h * 0.2, "#4a2340", [
              [0.385, "gown", ["bun"]],
              [0.42, "coat", [], "right"],
              [0.57, "gown", ["hair"], "right"],
              [0.6, "coat", []],
              [0.35, "coat", []],
            ])
          : "") +
        (i === 2
          ? dancers(box.floor + 6, h * 0.29, "#321530", [
              [0.27, "coat", []],
              [0.31, "gown", ["bun"], "right"],
              [0.66, "gown", ["hair"]],
              [0.71, "coat", [], "right"],
              [0.755, "gown", ["bun"]],
            ])
          : "") +
        (i > 0 && i < 4
          ? [-1, 1]
              .map((side) =>
                path(
                  `M${box.x + side * box.w * 0.46 - box.w * 0.035} ${box.floor - box.h * 0.7}h${box.w * 0.07}v${box.h * 0.3}l${-box.w * 0.035} ${-box.w * 0.04}l${-box.w * 0.035} ${box.w * 0.04}Z`,
                  ["#a33a58", "#5a1d3d"],
                ),
              )
              .join("")
          : "") +
        (i === 1 || i === 3 ? chandelier(box.x, box.floor - box.h * 0.76, box.w * 0.3, { cord: box.h * 0.3 }) : ""),
    }) +
    figure(w * 0.12, h * 0.98, h * 0.52, "gown", "#1c0b1e", { wear: ["bun"], rim: "#f0a878", from: "right" }) +
    figure(w * 0.9, h * 0.98, h * 0.55, "coat", "#1c0b1e", { rim: "#f0a878" }) +
    feast(w, h * 0.86, h)
  );
}
