/**
 * Drawings that the icon family lacks, on its 256-unit square and in its pen
 * (16 units wide, round ends). `face` is what the light fills brightly, `glass`
 * what it fills dimly, `pen` the lines on top.
 */

const circle = (x, y, r) => `M${x - r} ${y}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0z`;

/**
 * The outline is listed twice, to be filled and to be drawn as a line on top, so it must be a
 * closed path. The details are lines only. `part` in drawings.mjs adds the empty `glass` and `ink`
 * lists and the pen width.
 */
const filledShape = (outline, ...details) => ({
  face: [outline],
  pen: [outline, ...details],
});

/**
 * An outline with thickness, not a bent line, so that the light has an area to fill. The upper and
 * lower halves mirror each other about y = 128.
 */
const chevron = "M100 36L192 128L100 220L64 184L120 128L64 72z";
/**
 * Both bars are 48 wide (104 to 152) and run from 36 to 220. The regular pen adds 8 on each side,
 * so the drawn plus spans 28 to 228.
 */
const plus = "M104 36H152V104H220V152H152V220H104V152H36V104H104z";
const cross = "M84 60L128 104L172 60L196 84L152 128L196 172L172 196L128 152L84 196L60 172L104 128L60 84z";
const backArrow = "M120 44L32 128L120 212V160H224V96H120z";

/**
 * Starts at the lower tip; the two arcs meet in the notch at 128 76. Their ends are about 106.7
 * apart, just under the diameter of 108. With a smaller radius a renderer would have to enlarge
 * the arcs to reach.
 */
const heart = "M128 224C64 188 24 148 24 100A54 54 0 0 1 128 76A54 54 0 0 1 232 100C232 148 192 188 128 224z";
/**
 * The widest corners are at y = 104, where the detail lines of `gem` also run, so move both
 * together.
 */
const gem = "M72 44H184L232 104L128 220L24 104z";
/**
 * The right half repeats the left with x as 256 - x (56 becomes 200), so a change on one side
 * needs its mirror on the other.
 */
const moustache =
  "M128 104C108 72 68 76 56 104C50 118 36 124 16 116C20 158 54 182 90 174C108 170 120 160 128 148C136 160 148 170 166 174C202 182 236 158 240 116C220 124 206 118 200 104C188 76 148 72 128 104z";

/**
 * `part` looks here before it turns to the icon package, so a name in this list wins over a
 * packaged icon. `pen` has no default there and must be present; the other lists may be left out,
 * as in `candle`. Keep shapes and their line width inside 0 to 256, because the filters and masks
 * in light.mjs end there. Very short lines such as "M188 40H190" become dots through the pen's
 * round ends. In `heart-ribbon` the heart's outline is left open where the band crosses it, so no
 * line shows through the band.
 */
export const ownDrawings = {
  chevron: filledShape(chevron),
  plus: filledShape(plus),
  cross: filledShape(cross),
  "back-arrow": filledShape(backArrow),
  "orb-plus": filledShape(circle(128, 128, 104), "M128 80V176", "M80 128H176"),
  gem: filledShape(gem, "M24 104H232", "M128 220L88 104L128 44L168 104z"),
  moustache: filledShape(moustache),
  "slim-sword": {
    glass: [],
    face: ["M24 24L56 32L192 168L168 192L32 56z"],
    pen: ["M24 24L56 32L192 168L168 192L32 56z", "M152 212L212 152", "M190 190L228 228"],
  },
  checklist: filledShape(
    "M56 32H200A16 16 0 0 1 216 48V208A16 16 0 0 1 200 224H56A16 16 0 0 1 40 208V48A16 16 0 0 1 56 32z",
    "M72 96L84 108L106 82",
    "M136 96H184",
    "M72 164L84 176L106 150",
    "M136 164H184",
  ),
  scar: filledShape(circle(128, 128, 100), "M84 72L172 184", "M80 116L116 90", "M110 152L146 126", "M140 188L176 162"),
  "heart-ribbon": {
    glass: [heart],
    face: [heart, "M20 116H236L216 144L236 172H20L40 144z"],
    pen: [
      "M24 104V100A54 54 0 0 1 128 76A54 54 0 0 1 232 100V104",
      "M20 112H236L214 142L236 172H20L42 142z",
      "M72 180Q96 204 128 222Q160 204 184 180",
    ],
  },
  ribbon: {
    glass: ["M56 72H200V168H56z", "M56 104H16L36 148L16 192H80V168z", "M200 104H240L220 148L240 192H176V168z"],
    face: ["M56 72H200V168H56z"],
    pen: [
      "M56 72H200V168H56z",
      "M56 104H16L36 148L16 192H80V168",
      "M200 104H240L220 148L240 192H176V168",
      "M96 120H160",
    ],
  },
  timeline: {
    glass: [],
    face: [circle(64, 56, 24), circle(64, 200, 24), circle(64, 128, 24)],
    pen: [
      circle(64, 56, 24),
      circle(64, 128, 24),
      circle(64, 200, 24),
      "M64 80V104",
      "M64 152V176",
      "M124 56H216",
      "M124 128H184",
      "M124 200H216",
    ],
  },
  curtains: {
    glass: ["M40 48H216V208H40z"],
    face: [
      "M40 48H128C128 104 104 140 64 152C72 172 76 192 76 208H40z",
      "M216 48H128C128 104 152 140 192 152C184 172 180 192 180 208H216z",
    ],
    pen: [
      "M24 48H232",
      "M40 48V208H76C76 192 72 172 64 152C104 140 128 104 128 48",
      "M216 48V208H180C180 192 184 172 192 152C152 140 128 104 128 48",
    ],
  },
  candle: {
    face: ["M96 120H160V208H96z", "M128 20C148 44 152 56 152 66A24 24 0 0 1 104 66C104 56 108 44 128 20z"],
    pen: [
      "M96 208V120H160V208",
      "M128 20C148 44 152 56 152 66A24 24 0 0 1 104 66C104 56 108 44 128 20z",
      "M128 92V120",
      "M128 120V148",
      "M48 208H208",
      "M64 208Q68 232 92 232H164Q188 232 192 208",
    ],
  },
  perfume: {
    glass: ["M52 116H204V224H52z"],
    face: ["M52 156H204V224H52z", "M100 32H156V76H100z"],
    pen: [
      "M68 108H188A16 16 0 0 1 204 124V208A16 16 0 0 1 188 224H68A16 16 0 0 1 52 208V124A16 16 0 0 1 68 108z",
      "M108 108V76H148V108",
      "M100 32H156V76H100z",
      "M52 160Q90 140 128 160T204 160",
      "M188 40H190",
      "M216 28H218",
      "M216 56H218",
    ],
  },
  "hair-short": {
    glass: ["M48 184V112A80 80 0 0 1 208 112V184z"],
    face: ["M48 184V112A80 80 0 0 1 208 112V184H176V120C148 116 128 104 116 84C108 104 96 116 80 120V184z"],
    pen: [
      "M48 184V112A80 80 0 0 1 208 112V184H176V120C148 116 128 104 116 84C108 104 96 116 80 120V184z",
      "M80 152V160A48 48 0 0 0 176 160V152",
    ],
  },
  "hair-long": {
    glass: ["M48 112A80 80 0 0 1 208 112L224 224H32z"],
    face: [
      "M32 224Q48 176 48 112A80 80 0 0 1 208 112Q208 176 224 224H168Q180 176 176 120C148 116 128 104 116 84C108 104 96 116 80 120Q76 176 88 224z",
    ],
    pen: [
      "M32 224Q48 176 48 112A80 80 0 0 1 208 112Q208 176 224 224H168Q180 176 176 120C148 116 128 104 116 84C108 104 96 116 80 120Q76 176 88 224z",
      "M84 164Q98 192 128 192T172 164",
    ],
  },
};
