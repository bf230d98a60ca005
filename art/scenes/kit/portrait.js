// A head and shoulders, about 640 by 800, lit from one side. Faces stay simple: lowered eyes, half in shadow.
import { EXTRAS } from "./accessories.js";
import { CLOTHES } from "./clothes.js";
import { at, blurred, faded, group, inside, oval, path, rimLit } from "./draw.js";
import { HAIR } from "./hair.js";

const FACE =
  "M-76 -40C-80 -108 -50 -134 0 -134C50 -134 80 -108 76 -40C76 8 66 46 45 74C29 95 14 105 0 105C-14 105 -29 95 -45 74C-66 46 -76 8 -76 -40Z";
/**
 * The left edge follows brow, nose, lips and chin in profile. The right edge runs out past the
 * face, and `face` cuts it off at the outline.
 */
const SHADE =
  "M30 -140C20 -100 28 -56 11 -30C6 -18 12 4 17 22C19 32 12 36 3 38C7 45 10 50 9 56C12 62 6 68 7 76C12 88 8 98 2 110H120V-150H30Z";

export const SKIN = {
  fair: ["#f6d3c0", "#e3ad9d"],
  rose: ["#f0c2a8", "#d1937f"],
  olive: ["#dcab84", "#b57f62"],
  brown: ["#b67d5a", "#8a5841"],
  deep: ["#8a5740", "#5e372f"],
  dark: ["#6d4335", "#462822"],
};

/**
 * One eye is drawn and mirrored for the other. The brow falls back to the first hair color, so
 * `p.hair` must be a list when `p.brow` is absent. A beard leaves out the mouth.
 */
const face = (p) => {
  const lash = p.brow ?? p.hair[0];
  const eye = (s) =>
    `<g transform="scale(${s} 1)">${faded(0.35, path("M16 -10Q34 -28 56 -10Q36 -16 16 -10Z", "#4a2440"))}${path("M14 -4Q34 12 58 -6Q60 -9 62 -10Q56 6 36 9Q22 8 14 -4Z", "#24121f")}${path(`M12 -${p.stern ? 30 : 34}Q34 -48 64 -${p.stern ? 40 : 34}Q38 -41 13 -27Z`, lash)}</g>`;
  const skin = [
    [0, p.skin[0]],
    [1, p.skin[1]],
  ];
  // The ears come first so that the face covers their inner halves. Shadows come last and darken
  // eyes and lips too.
  return (
    [-1, 1].map((s) => oval(s * 77, -2, 11, 20, p.skin[1])).join("") +
    path(FACE, skin) +
    inside(
      FACE,
      blurred(9, oval(-44, 30, 24, 16, "#e2697a", 'opacity=".28"'), oval(44, 30, 24, 16, "#e2697a", 'opacity=".2"')),
      eye(-1),
      eye(1),
      path("M-12 32Q0 42 12 32Q6 39 0 39Q-6 39 -12 32Z", "#6b3040", 'opacity=".55"'),
      p.extras?.includes("beard")
        ? ""
        : path("M-23 60Q-9 52 0 56Q9 52 23 60Q0 64 -23 60Z", p.lips ?? "#a04a58") +
            path("M-23 60Q0 64 23 60Q12 75 0 75Q-12 75 -23 60Z", p.lips ?? "#a04a58", 'opacity=".72"'),
      blurred(2.2, path(SHADE, p.shadow ?? "#2c1440", `opacity="${p.dark ?? 0.34}"`)),
      blurred(14, oval(0, -138, 96, 34, "#2c1440", 'opacity=".4"')),
    )
  );
};

/** Draws person `p` with the chin's middle line at x and the eyes at about y. */
export function bust(x, y, scale, p) {
  const [behind, before] = HAIR[p.style](p.hair);
  const extras = (names) => names.map((name) => EXTRAS[name](p)).join("");
  const worn = p.extras ?? [];
  // These lie on the skin, under the front hair; other extras go on top of it.
  const under = worn.filter((name) => ["beard", "stubble", "freckles", "scales", "veil"].includes(name));
  const neck =
    path("M-40 60V132Q-44 168 -70 180Q0 214 70 180Q44 168 40 132V60Z", p.skin[1]) +
    blurred(6, path("M-42 78Q0 132 44 74V120Q10 160 -42 116Z", "#2c1440", 'opacity=".5"'));
  const body = CLOTHES[p.clothes](p.cloth, p.broad ?? 1, p.skin);
  // For gowns and robes the neck is painted over the cloth, so skin shows at the neckline. Other
  // clothes cover the neck.
  const open = ["gown", "robe"].includes(p.clothes);
  const head = group(
    `rotate(${p.tilt ?? 0} 0 90)`,
    behind && "",
    face(p),
    extras(under),
    before,
    extras(worn.filter((name) => !under.includes(name))),
  );
  // The back hair lies behind neck and clothes but takes the same tilt about (0, 90) as the head,
  // so the two must change together.
  const all = group(`rotate(${p.tilt ?? 0} 0 90)`, behind) + (open ? body + neck : neck + body) + head;
  const side = p.from === "right" ? -1 : 1;
  // Light from the right mirrors the whole drawing, which moves the face's shadow to the left, and
  // then reverses the rim's offset to match. Offsets grow with `scale`: at 0.5 they are 3.5 and 2.
  return rimLit(
    p.rim ?? "#d9c2ff",
    { dx: side * 7 * scale, dy: 4 * scale, soft: 3 * scale, strength: 0.85 },
    at(x, y, scale, side < 0 ? `<g transform="scale(-1 1)">${all}</g>` : all),
  );
}
