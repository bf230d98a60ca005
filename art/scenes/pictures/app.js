// The app's own backgrounds: a lavender night.
import { at, beam, circle, glow, line, mist, oval, path, rect, reflected, times } from "../kit/draw.js";
import { floorLight, hall } from "../kit/hall.js";
import { flakes, glitter, moon, pine, pines, ridge, sky, stars, tree } from "../kit/nature.js";
import { figure } from "../kit/people.js";
import { archShape, archWindow, candle, castle, chandelier, GREAT_CASTLE, lantern } from "../kit/places.js";

/**
 * Holds the same five colors as `NIGHT` in nature.js but is separate from it: the skies painted
 * here read this one, so a change of palette has to be made in both places.
 */
const NIGHT = ["#150c22", "#2b1942", "#5a3a7c", "#9c78b4", "#d6aecb"];

/** Moon, hills and a lake; what the hall's great window and several others look out on. */
function nightView(w, h, { moonAt = [w / 2, h * 0.3], size = h * 0.09, seed = 3 } = {}) {
  // Painted from far to near: the mist lies over the moon and behind both ridges, and the nearer
  // ridge is lower and darker. Its seed is moved by 4 so that the two outlines differ.
  return sky(w, h, NIGHT) + stars(w, h * 0.7, 120, seed) + moon(...moonAt, size) + mist({ y: h * 0.25, w, h: h * 0.5, color: "#dcbcf2", strength: 0.5, seed }) + ridge({ w, h, y: h * 0.74, rise: h * 0.3, seed, paint: ["#6b4f96", "#8f70b0"] }) + ridge({ w, h, y: h * 0.86, rise: h * 0.2, seed: seed + 4, paint: ["#33204f", "#4c3570"] });
}

export function moonlitHall(w, h) {
  // `box.x` is the middle of the end wall and `box.floor` its foot, while the view is drawn from
  // its top left corner, hence the shift by half the width and the full height.
  const view = (box) => at(box.x - box.w / 2, box.floor - box.h, 1, nightView(box.w, box.h, { moonAt: [box.w / 2, box.h * 0.36], size: box.w * 0.15 }));
  return hall({
    w, h, eye: h * 0.6, arches: 6, drop: h * 0.42, tall: h * 1.04, wide: w * 1.02, shrink: 0.7, far: "#5d4488", near: "#120a1e",
    floor: ["#8a6bb0", "#3d2a5e", "#170d26"],
    // The view is painted first and the window gets an empty one, so just its bars and frame land
    // on top. The glow comes last and softens both.
    end: (box) => view(box) + archWindow(box.x, box.floor - box.h * 0.02, box.w * 0.9, box.h * 0.95, "", "#2c1c46", { bars: 2, rows: 4, thick: box.w * 0.024 }) + glow(box.x, box.floor - box.h * 0.6, box.w * 1.8, "#c9a8ff", 0.5),
    // Bays above 4 stay empty. Lanterns hang in even bays, beams fall in bays 1 to 4, and the lone
    // figure stands in bay 2. The floor light gets a copy of `box` with a new x, so the shared one
    // is not changed.
    between: (i, box) =>
      i > 4 ? "" :
      (i % 2 === 0 ? [-1, 1].map((side) => lantern(box.x + side * box.w * 0.4, box.floor - box.h * 0.56, box.w * 0.045, { cord: box.h * 0.2, light: "#ffc48f", strength: 0.55 })).join("") : "") +
      (i > 0 ? beam(box.x - box.w * 0.44, box.floor - box.h * 0.82, box.h * 0.86, box.w * 0.05, box.w * 0.24, "#cdb2ff", 0.3, box.w * 0.42) : "") +
      floorLight({ ...box, x: box.x - box.w * 0.02 }, "#d9c2ff", 0.3) +
      (i === 2 ? figure(box.x + box.w * 0.1, box.floor + 4, box.h * 0.24, "gown", "#150c22", { wear: ["hair"], rim: "#bfa2ea" }) : ""),
  }) + mist({ y: h * 0.6, w, h: h * 0.3, color: "#c6a8ea", strength: 0.3, seed: 12 });
}

/** The near table of a feast, from edge to edge. */
function feast(w, y, h) {
  // Things on the table stand 8 to 10 units below its far edge, so they rest on the cloth and not
  // on the rim.
  const goblet = (x, s) => at(x, y + 10, s, path("M-9 -44H9Q9 -24 2 -20V-5L9 0H-9L-2 -5V-20Q-9 -24 -9 -44Z", ["#f3cf94", "#8a5a4a"]), path("M-8 -40H8Q7 -30 0 -28Q-7 -30 -8 -40Z", "#7a1f3d"));
  // The fruit comes before the bowl, whose front hides the lower halves. Places and colors are
  // matched by index, so both lists need the same length.
  const bowl = (x, s) => at(x, y + 8, s, [[-18, -26], [0, -30], [18, -26], [-9, -40], [10, -41]].map(([fx, fy], i) => circle(fx, fy, 12, ["#c9506a", "#e0a35c", "#8d3f6a", "#d9784f", "#a8405e"][i])).join(""), path("M-36 -22H36Q30 0 8 2V8H-8V2Q-30 0 -36 -22Z", ["#e9c08a", "#7c4a4a"]));
  const stand = (x, s) => at(x, y + 8, s, line("M0 0V-96M-34 -88Q-34 -62 0 -62Q34 -62 34 -88", "#c79a62", 5), oval(0, 0, 20, 5, "#a87a50"), candle(0, -96, 30, { strength: 0.55 }), candle(-34, -88, 26, { strength: 0.4 }), candle(34, -88, 26, { strength: 0.4 }));
  // Nine swags share the width: at w = 900 the third runs from 200 to 300 and its upper edge sags
  // from y + 26 to y + 50. Goblets alternate between scales 0.9 and 1.05.
  return path(`M0 ${y}H${w}V${h}H0Z`, ["#d8b4a6", "#8f5f6c", "#3c1d38"]) + times(9, (i) => path(`M${(i * w) / 9} ${y + 26}Q${((i + 0.5) * w) / 9} ${y + 74} ${((i + 1) * w) / 9} ${y + 26}L${((i + 1) * w) / 9} ${y + 34}Q${((i + 0.5) * w) / 9} ${y + 84} ${(i * w) / 9} ${y + 34}Z`, "#7c4a5c", 'opacity=".6"')) +
    [0.05, 0.3, 0.42, 0.63, 0.77, 0.96].map((t, i) => goblet(w * t, 0.9 + (i % 2) * 0.15)).join("") + bowl(w * 0.36, 1) + bowl(w * 0.7, 1.1) + stand(w * 0.14, 1.15) + stand(w * 0.86, 1.15) + bowl(w * 0.23, 0.8);
}

/**
 * The hall comes first, then two large onlookers with their feet at 0.98 of the height, then the
 * table from 0.86 down. The table has to come last because it hides their legs.
 */
export function royalBanquet(w, h) {
  // Each spot is a share of the width, a kind, what is worn and the side of the light. Height
  // varies from 94% to 104% by a sum on x instead of dice: x = 0.42 gives 99.4%. Moving a dancer
  // therefore changes the height a little.
  const dancers = (floor, tall, color, spots) => spots.map(([x, kind, wear, from]) => figure(w * x, floor, tall * (0.94 + ((x * 37) % 1) * 0.1), kind, color, { wear, rim: "#ffbe8a", from })).join("");
  return hall({
    w, h, eye: h * 0.52, arches: 5, drop: h * 0.42, tall: h * 1.16, wide: w * 0.96, shrink: 0.68, point: 0.35, far: "#9a6478", near: "#1f0e22",
    floor: ["#b07a78", "#6a3a50", "#2b1430"],
    end: (box) => {
      // Three windows with their sills 26% above the floor. `i` is 0 for the middle one, which
      // makes it the taller.
      const panes = [-1, 0, 1].map((i) => [box.x + i * box.w * 0.3, box.floor - box.h * 0.26, box.w * 0.22, box.h * (i ? 0.5 : 0.62)]);
      // The wall is one path with the windows as even-odd holes, laid over the view and the
      // frames. The 0.7 must equal the default `point` of `archWindow`, or holes and frames would
      // not line up. The wall also covers the outer half of each frame.
      return at(box.x - box.w / 2, box.floor - box.h, 1, nightView(box.w, box.h, { moonAt: [box.w * 0.5, box.h * 0.3], size: box.w * 0.07, seed: 8 })) + panes.map((pane) => archWindow(...pane, "", "#4a2b45", { bars: 1, rows: 3 })).join("") + `<path d="M${box.x - box.w / 2} ${box.floor - box.h}h${box.w}v${box.h}h${-box.w}Z${panes.map((pane) => archShape(...pane, 0.7)).join("")}" fill="#7a4d66" fill-rule="evenodd"/>` + glow(box.x, box.floor - box.h * 0.1, box.w * 0.8, "#ffca8c", 0.55);
    },
    // Bay 0 holds the throne and a crowned figure, in fixed units that do not grow with the hall.
    // Dancers fill bays 1 and 2, larger in the second. Banners hang in bays 1 to 3 and chandeliers
    // in 1 and 3.
    between: (i, box) =>
      (i === 0 ? path(`M${box.x - 26} ${box.floor}v-84l26 -26l26 26v84Z`, ["#8d2f4c", "#4a1835"]) + figure(box.x, box.floor, 74, "cloak", "#2c1230", { wear: ["crown"], rim: "#ffbf86" }) : "") +
      (i === 1 ? dancers(box.floor, h * 0.2, "#4a2340", [[0.385, "gown", ["bun"]], [0.42, "coat", [], "right"], [0.57, "gown", ["hair"], "right"], [0.6, "coat", []], [0.35, "coat", []]]) : "") +
      (i === 2 ? dancers(box.floor + 6, h * 0.29, "#321530", [[0.27, "coat", []], [0.31, "gown", ["bun"], "right"], [0.66, "gown", ["hair"]], [0.71, "coat", [], "right"], [0.755, "gown", ["bun"]]]) : "") +
      (i > 0 && i < 4 ? [-1, 1].map((side) => path(`M${box.x + side * box.w * 0.46 - box.w * 0.035} ${box.floor - box.h * 0.7}h${box.w * 0.07}v${box.h * 0.3}l${-box.w * 0.035} ${-box.w * 0.04}l${-box.w * 0.035} ${box.w * 0.04}Z`, ["#a33a58", "#5a1d3d"])).join("") : "") +
      (i === 1 || i === 3 ? chandelier(box.x, box.floor - box.h * 0.76, box.w * 0.3, { cord: box.h * 0.3 }) : ""),
  }) + figure(w * 0.12, h * 0.98, h * 0.52, "gown", "#1c0b1e", { wear: ["bun"], rim: "#f0a878", from: "right" }) + figure(w * 0.9, h * 0.98, h * 0.55, "coat", "#1c0b1e", { rim: "#f0a878" }) + feast(w, h * 0.86, h);
}

/**
 * Sky, far hills, mist, near hills, rock and castle, in that order. The rock's flat top is 58
 * units above `base` and the castle stands at 56, so its foot sinks 2 units into the stone. The
 * flat runs from -178 to 196, just wider than the castle; a broader castle needs a broader rock.
 */
const castleLake = (w, h, { x, base, scale, moonAt, size, seed = 6 }) =>
  sky(w, h, NIGHT) + stars(w, h * 0.6, 260, seed) + moon(...moonAt, size) + mist({ y: h * 0.12, w, h: h * 0.5, color: "#d6b6f2", strength: 0.5, seed: 5 }) +
  ridge({ w, h, y: base + 10, rise: h * 0.34, seed: 21, rough: 0.56, paint: ["#6f5299", "#a583bf"] }) + mist({ y: base - h * 0.2, w, h: h * 0.3, color: "#dfc6f2", strength: 0.5, seed: 9 }) +
  ridge({ w, h, y: base + 20, rise: h * 0.18, seed: 14, rough: 0.55, paint: ["#4a3370", "#7458a0"] }) +
  at(x, base, scale, path("M-420 46L-330 22L-296 4L-262 -2L-232 -26L-196 -34L-178 -58H196L214 -40L246 -34L268 -12L312 -4L342 16L430 46Z", ["#3a2759", "#1f1335"]), path("M-178 -58L-150 -20L-186 8L-120 -8L-96 46H-420L-330 22L-296 4L-262 -2L-232 -26L-196 -34Z", "#5a4387", 'opacity=".35"')) +
  castle(x, base - 56 * scale, scale, GREAT_CASTLE, { paint: ["#3d2a60", "#251840"], roof: ["#5a4387", "#2d1e4b"] });

export function moonlitCastle(w, h) {
  const water = h * 0.72;
  // Kept as a string because it is used twice, as the scene and as its own reflection. At h = 720
  // the scale is 1, and the tallest roof ends about 100 below the top edge.
  const land = castleLake(w, h, { x: w * 0.62, base: water - 8, scale: h / 720, moonAt: [w * 0.43, h * 0.23], size: h * 0.062 });
  // The dark veil goes over the reflection and deepens downwards. The glitter then lies on top, at
  // the same 0.43 of the width as the moon, so the two must move together. Mist covers the
  // shoreline, and dark pines frame both sides and leave the middle open.
  return land + reflected(water, w, h - water, land, { strength: 0.7, ripple: 20 }) + rect(0, water, w, h - water, [[0, "#1a0f2c", 0.05], [1, "#120a1e", 0.85]]) + glitter(w * 0.43, water + 4, h - water, w * 0.1, "#efe2ff") + mist({ y: water - 50, w, h: 110, color: "#cfb2ee", strength: 0.45, seed: 2 }) +
    pines({ w, y: h * 1.02, rise: h * 0.1, seed: 5, count: 13, tall: h * 0.34, paint: "#0e0718", to: w * 0.27 }) + pines({ w, y: h * 1.03, rise: h * 0.08, seed: 8, count: 8, tall: h * 0.26, paint: "#0e0718", from: w * 0.86 });
}

export function castleHeader(w, h) {
  // There is no water here: mist and a full row of 44 pines hide the foot of the rock instead. The
  // birds are spaced by remainders of `i`, which looks uneven but comes out the same each time.
  return castleLake(w, h, { x: w * 0.68, base: h * 0.86, scale: h / 470, moonAt: [w * 0.36, h * 0.3], size: h * 0.12, seed: 12 }) +
    mist({ y: h * 0.68, w, h: h * 0.36, color: "#c9aaea", strength: 0.6, seed: 4 }) + pines({ w, y: h * 1.04, rise: h * 0.12, seed: 11, count: 44, tall: h * 0.3, paint: "#150c22" }) +
    times(7, (i) => line(`M${w * 0.4 + i * 26 + (i % 3) * 9} ${h * 0.22 + (i % 4) * 17}q5 -6 9 0q4 -6 9 0`, "#1d1230", 2));
}

/** A terrace above the lake; quiet in the middle, where words will stand. */
export function chatBackground(w, h) {
  const water = h * 0.62;
  // The castle and moon follow the width here, not the height as in the other castle pictures, so
  // a tall, narrow screen does not crop them.
  const land = castleLake(w, h, { x: w * 0.5, base: water - 4, scale: w / 1150, moonAt: [w * 0.5, h * 0.2], size: w * 0.075, seed: 4 });
  const rail = h * 0.83;
  // A post reaches from 14 to 130 below the top of the rail. The rail and the lower ledge are
  // painted after the posts and hide both ends. The 24 posts stand 46 apart, the last at x = 1080,
  // so a wider picture needs more of them.
  const post = (x) => path(`M${x - 9} ${rail + 130}q-13 -34 0 -62q9 -20 3 -54h12q-6 34 3 54q13 28 0 62Z`, ["#4d3873", "#221637"]);
  return land + reflected(water, w, h - water, land, { strength: 0.7, ripple: 26, grain: "0.004 0.06" }) + rect(0, water, w, h - water, [[0, "#1a0f2c", 0.1], [1, "#120a1e", 0.75]]) + glitter(w / 2, water + 6, h * 0.2, w * 0.2, "#efe2ff") + mist({ y: water - 70, w, h: 150, color: "#cdb0ee", strength: 0.5, seed: 2 }) +
    rect(0, rail + 126, w, h, ["#3a2859", "#150c22"]) + times(24, (i) => post(22 + i * 46)) + rect(0, rail, w, 22, ["#8468b0", "#3d2a5e"]) + rect(0, rail + 120, w, 16, ["#5f4689", "#2a1b45"]) +
    [0.1, 0.9].map((x) => rect(w * x - 44, rail - 40, 88, h, ["#4d3873", "#1a1029"]) + rect(w * x - 56, rail - 54, 112, 20, ["#9478c0", "#46316b"]) + lantern(w * x, rail - 96, 62, { light: "#ffc693", strength: 0.5 })).join("") +
    tree(-30, h * 0.86, h * 0.5, "#140b20", { seed: 12, lean: 0.2, leaves: ["#6a4d98", "#3d2861", "#8d6cb8", "#2c1b47"], spread: 0.46, depth: 8 }) + flakes(w, h, 60, { color: "#e7d2ff", size: 2, opacity: 0.5, seed: 3 });
}

export function defaultScene(w, h) {
  // The post rises 120 units times `s` and hooks to the right, where the lantern hangs. The last
  // glow is a flat pool of light at the foot. Lamps lower in the picture are given a larger `s`,
  // so they seem nearer.
  const lamp = (x, y, s) => line(`M${x} ${y}V${y - 120 * s}q0 -16 ${14 * s} -16`, "#150c22", 4 * s) + lantern(x + 14 * s, y - 112 * s, 22 * s, { light: "#ffc48f", strength: 0.75 }) + glow(x + 10 * s, y + 4 * s, 90 * s, "#ffb67c", 0.3, 0.25);
  // Depth comes from the order and the tones: pale hills, a mid-toned wood, mist, then a darker
  // wood. The path widens from 2% of the width at the gate to 42% at the bottom edge. The gate is
  // two arches in one even-odd path, which leaves a ring 13 thick at the sides. Four near pines,
  // rooted below the picture, close it in at both edges.
  return sky(w, h, NIGHT) + stars(w, h * 0.5, 160, 5) + moon(w * 0.5, h * 0.28, h * 0.1) + mist({ y: h * 0.2, w, h: h * 0.5, color: "#dabdf4", strength: 0.55, seed: 6 }) +
    ridge({ w, h, y: h * 0.66, rise: h * 0.2, seed: 17, paint: ["#7c5ea6", "#a887c4"] }) + pines({ w, y: h * 0.74, rise: h * 0.08, seed: 4, count: 40, tall: h * 0.3, paint: "#5b4187" }) + mist({ y: h * 0.5, w, h: h * 0.34, color: "#dcc4f4", strength: 0.65, seed: 3 }) + pines({ w, y: h * 0.8, rise: h * 0.05, seed: 14, count: 24, tall: h * 0.46, paint: "#38255a" }) +
    rect(0, h * 0.79, w, h, ["#4b3573", "#150c22"]) + path(`M${w * 0.492} ${h * 0.79}H${w * 0.512}C${w * 0.56} ${h * 0.86} ${w * 0.5} ${h * 0.9} ${w * 0.72} ${h}H${w * 0.3}C${w * 0.44} ${h * 0.92} ${w * 0.47} ${h * 0.86} ${w * 0.492} ${h * 0.79}Z`, ["#cdb2ea", "#5d4488"]) +
    path(`${archShape(w * 0.502, h * 0.8, 84, 148, 0.5)}${archShape(w * 0.502, h * 0.8, 58, 122, 0.5)}`, "#241639", 'fill-rule="evenodd"') + glow(w * 0.502, h * 0.7, 130, "#e9d6ff", 0.7) +
    lamp(w * 0.4, h * 0.85, 0.62) + lamp(w * 0.57, h * 0.88, 0.8) + lamp(w * 0.25, h * 0.96, 1.3) + figure(w * 0.505, h * 0.93, h * 0.17, "cloak", "#170d26", { rim: "#cfb0f5" }) +
    pine(w * 0.05, h * 1.05, h * 0.98, "#0d0717", 3) + pine(w * 0.16, h * 1.08, h * 0.72, "#0d0717", 5) + pine(w * 0.93, h * 1.06, h * 0.94, "#0d0717", 7) + pine(w * 0.82, h * 1.1, h * 0.7, "#0d0717", 9) + flakes(w, h, 40, { color: "#ffdcae", size: 1.8, seed: 8 });
}
