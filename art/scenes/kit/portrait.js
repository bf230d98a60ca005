// A head and shoulders, about 640 by 800, lit from one side. Faces stay simple: lowered eyes, half in shadow.
import { at, blurred, chance, circle, faded, glow, group, inside, line, oval, path, rect, rimLit, times } from "./draw.js";

const FACE = "M-76 -40C-80 -108 -50 -134 0 -134C50 -134 80 -108 76 -40C76 8 66 46 45 74C29 95 14 105 0 105C-14 105 -29 95 -45 74C-66 46 -76 8 -76 -40Z";
const SHADE = "M30 -140C20 -100 28 -56 11 -30C6 -18 12 4 17 22C19 32 12 36 3 38C7 45 10 50 9 56C12 62 6 68 7 76C12 88 8 98 2 110H120V-150H30Z";

export const SKIN = {
  fair: ["#f6d3c0", "#e3ad9d"],
  rose: ["#f0c2a8", "#d1937f"],
  olive: ["#dcab84", "#b57f62"],
  brown: ["#b67d5a", "#8a5841"],
  deep: ["#8a5740", "#5e372f"],
  dark: ["#6d4335", "#462822"],
};

const strands = (outline, color, seed, bend = 26) => {
  const dice = chance(seed);
  return inside(outline, times(26, () => {
    const x = dice.between(-130, 130);
    return line(`M${x * 0.45} -176Q${x * 1.1} -120 ${x + dice.between(-bend, bend)} ${dice.between(0, 260)}`, color, dice.between(1.5, 5), `opacity="${dice.between(0.12, 0.42).toFixed(2)}"`);
  }));
};
const lock = (outline, [base, light], seed) => path(outline, [light, base]) + strands(outline, light, seed);

const CAP = "M-84 6C-104 -60 -100 -166 2 -170C104 -166 104 -60 84 6C86 -20 82 -52 70 -70C40 -92 -6 -100 -34 -98C-58 -92 -80 -56 -84 6Z";

/** Each style gives what hangs behind the head and what lies over the brow. */
const HAIR = {
  long: (c) => [lock("M-4 -172C-116 -170 -118 -60 -112 20C-116 110 -150 170 -132 250C-90 300 90 300 132 250C150 170 116 110 112 20C118 -60 108 -170 -4 -172Z", c, 3), lock("M-86 40C-108 -40 -110 -168 0 -172C110 -168 108 -40 88 44C86 -10 70 -70 16 -112C-20 -92 -78 -60 -86 40Z", c, 8)],
  loose: (c) => [lock("M0 -176C-130 -180 -140 -70 -136 0C-176 60 -130 110 -178 190C-150 290 -70 250 -40 280C40 300 120 290 172 214C140 140 176 70 138 10C146 -70 126 -180 0 -176Z", c, 5), lock("M-90 50C-118 -40 -116 -176 0 -180C116 -176 118 -30 96 60C92 -10 74 -66 30 -106C0 -84 -74 -74 -90 50Z", c, 9)],
  crop: (c) => ["", lock("M-80 -30C-96 -90 -92 -158 -10 -166C50 -178 100 -130 82 -26C78 -52 76 -70 64 -86C30 -78 -30 -98 -56 -84C-72 -76 -76 -54 -80 -30Z", c, 4)],
  swept: (c) => ["", lock("M-82 -8C-96 -50 -104 -136 -30 -166C30 -194 118 -160 84 -6C82 -40 78 -60 66 -78C34 -70 6 -84 -22 -108C-44 -88 -74 -76 -82 -8Z", c, 6)],
  wet: (c) => [path("M-88 30C-104 -60 -90 -160 0 -164C90 -160 104 -60 88 30Z", c[0]), lock(`${CAP}`, c, 6) + [[-50, -92, -62, -18], [-30, -98, -36, -40], [22, -98, 34, -46], [-66, -80, -76, 8]].map(([a, b, x, y]) => line(`M${a} ${b}Q${(a + x) / 2 + 8} ${(b + y) / 2} ${x} ${y}`, c[0], 9)).join("")],
  bun: (c) => [circle(0, -176, 46, [c[1], c[0]]) + path("M-86 10C-100 -60 -90 -160 0 -164C90 -160 100 -60 86 10Z", c[0]), lock("M-82 -6C-100 -70 -92 -162 0 -166C92 -162 100 -70 82 -6C80 -48 56 -92 2 -112C-54 -92 -80 -48 -82 -6Z", c, 4)],
  crown: (c) => [path("M-88 40C-104 -60 -92 -160 0 -164C92 -160 104 -60 88 40Z", c[0]), lock("M-82 -2C-100 -70 -92 -160 0 -164C92 -160 100 -70 82 -2C78 -50 50 -94 0 -104C-50 -94 -78 -50 -82 -2Z", c, 4) + times(13, (i) => { const a = Math.PI * (1.03 + (i / 12) * 0.94); return group(`translate(${Math.cos(a) * 88} ${-58 + Math.sin(a) * 102}) rotate(${(a * 180) / Math.PI + (i % 2 ? 40 : 130)})`, oval(0, 0, 23, 13, [c[1], c[0]])); })],
  curls: (c) => { const dice = chance(12); const puff = (n, r0, r1, y0) => times(n, (i) => { const a = Math.PI * (0.86 + (i / (n - 1)) * 1.28); return circle((Math.cos(a) * r0 + dice.between(-9, 9)).toFixed(1), (y0 + Math.sin(a) * r1 + dice.between(-9, 9)).toFixed(1), dice.between(24, 36).toFixed(1), [c[1], c[0]]); }); return [puff(19, 100, 122, -34), puff(13, 74, 84, -58)]; },
  braids: (c) => [path("M-92 30C-108 -60 -94 -164 0 -168C94 -164 108 -60 92 30Z", c[0]) + [-1, 1].map((side) => times(6, (n) => times(13 + (n % 3), (i) => oval((side * (70 + n * 10 + i * 1.6 + Math.sin(i / 4 + n) * 4)).toFixed(1), -30 + i * 19 + n * 3, 6.6, 13, [c[1], c[0]])))).join(""), lock("M-82 -2C-100 -70 -92 -162 0 -168C92 -162 100 -70 82 -2C76 -56 50 -100 0 -108C-50 -100 -76 -56 -82 -2Z", c, 4) + times(9, (i) => line(`M${(i - 4) * 5} -164Q${(i - 4) * 22} -140 ${(i - 4) * 19} -${106 - Math.abs(i - 4) * 9}`, c[0], 3))],
  bob: (c) => [lock("M0 -174C-116 -172 -116 -50 -110 60C-60 96 60 96 110 60C116 -50 116 -172 0 -174Z", c, 7), lock("M-92 64C-112 -40 -110 -170 0 -174C110 -170 112 -40 92 66C84 10 84 -40 66 -78C20 -64 -50 -76 -68 -76C-84 -40 -84 10 -92 64Z", c, 5)],
  spiky: (c) => ["", path("M-84 -14L-108 -46L-90 -62L-116 -104L-84 -112L-92 -158L-50 -148L-38 -190L-4 -164L28 -196L42 -156L84 -168L78 -124L112 -112L90 -74L106 -44L82 -14C80 -52 70 -74 58 -86L34 -72L22 -94L-4 -74L-24 -98L-46 -76L-62 -86C-74 -66 -82 -50 -84 -14Z", [c[1], c[0]])],
  tail: (c) => [lock("M40 -130C140 -150 170 -60 140 40C130 110 150 150 120 200C90 140 100 60 84 -10Z", c, 5), lock(CAP, c, 5)],
  hood: (c) => [path("M0 -226C-140 -216 -160 -70 -142 40C-136 120 -170 170 -200 220H200C170 170 136 120 142 40C160 -70 140 -216 0 -226Z", [c[1], c[0]]), path("M-92 60C-124 -60 -104 -176 0 -184C104 -176 124 -60 92 60C84 -30 64 -110 0 -120C-64 -110 -84 -30 -92 60Z", c[0], 'opacity=".94"')],
};

const shoulders = (broad, low = 0) => `M-40 128C-50 164 ${-96 * broad} ${166 + low} ${-146 * broad} ${190 + low}C${-196 * broad} ${216 + low} ${-204 * broad} 330 ${-216 * broad} 560H${216 * broad}C${204 * broad} 330 ${196 * broad} ${216 + low} ${146 * broad} ${190 + low}C${96 * broad} ${166 + low} 50 164 40 128Z`;

/** `c` is [dark, light, trim]. */
const CLOTHES = {
  coat: (c, b) => path(shoulders(b), [c[1], c[0]]) + path("M-44 150L0 330L44 150L20 132H-20Z", "#e9dfe6") + path("M-50 138L-96 204L-60 226L-74 250L0 400V330Z", [c[1], c[0]]) + path("M50 138L96 204L60 226L74 250L0 400V330Z", c[0]) + line("M-50 138L-96 204L-60 226L-74 250L0 400M50 138L96 204L60 226L74 250L0 400", "#0d0716", 3, 'opacity=".4"') + path("M-12 178H12L18 196L8 330L0 350L-8 330L-18 196Z", c[2]),
  jersey: (c, b) => path(shoulders(b), [c[1], c[0]]) + path("M-56 118Q0 150 56 118L66 176Q0 214 -66 176Z", [c[1], c[0]]) + times(11, (i) => line(`M${-50 + i * 10} 134l${(i - 5) * 1.6} 52`, "#0d0716", 3, 'opacity=".25"')) + times(9, (i) => line(`M${-190 * b + i * 46 * b} 250Q${-190 * b + i * 46 * b + (i - 4) * 6} 400 ${-200 * b + i * 50 * b} 560`, c[2], 3, 'opacity=".25"')),
  oilskin: (c, b) => CLOTHES.jersey(["#22304d", "#43597c", "#9db4d6"], b * 0.8) + [-1, 1].map((s) => `<g transform="scale(${s} 1)">${path(`M-52 128C-70 166 ${-100 * b} 164 ${-152 * b} 188C${-204 * b} 216 ${-212 * b} 330 ${-224 * b} 560H-30C-30 420 -66 260 -52 128Z`, [c[1], c[0]])}${path("M-52 120C-96 150 -120 190 -104 226L-52 250C-60 210 -58 160 -52 120Z", c[2])}</g>`).join("") + times(3, (i) => circle(-44, 320 + i * 70, 8, "#e5c98f")),
  uniform: (c, b) => path(shoulders(b), [c[1], c[0]]) + path("M-50 112Q0 146 50 112L56 172Q0 202 -56 172Z", [c[1], c[0]]) + line("M-54 164Q0 194 54 164M-50 116Q0 148 50 116", c[2], 4) + times(5, (i) => circle(-34, 226 + i * 62, 9, [c[2], "#7a5a3a"]) + circle(34, 226 + i * 62, 9, [c[2], "#7a5a3a"])) + [-1, 1].map((s) => path(`M${s * 88 * b} 170L${s * 150 * b} 190L${s * 184 * b} 226L${s * 96 * b} 202Z`, c[2])).join(""),
  gown: (c, b, skin) => path(shoulders(b * 0.9), [skin[0], skin[1]]) + path(`M${-146 * b} 200C-110 270 -56 290 0 276C56 290 110 270 ${146 * b} 200C${184 * b} 236 ${188 * b} 340 ${204 * b} 560H${-204 * b}C${-188 * b} 340 ${-184 * b} 236 ${-146 * b} 200Z`, [c[1], c[0]]) + line(`M${-146 * b} 200C-110 270 -56 290 0 276C56 290 110 270 ${146 * b} 200`, c[2], 5) + line("M-60 176Q-20 190 -8 206M60 176Q20 190 8 206", "#3a1d45", 4, 'opacity=".25"') + times(7, (i) => line(`M${(i - 3) * 26} 300Q${(i - 3) * 40} 420 ${(i - 3) * 52} 560`, "#0d0716", 4, 'opacity=".18"')),
  robe: (c, b, skin) => path(shoulders(b * 0.92), [skin[0], skin[1]]) + path(`M${-60 * b} 156L10 350L${70 * b} 156C${120 * b} 166 ${176 * b} 190 ${192 * b} 290L${216 * b} 560H${-216 * b}L${-192 * b} 290C${-176 * b} 190 ${-120 * b} 166 ${-60 * b} 156Z`, [c[1], c[0]]) + line(`M${-60 * b} 156L10 350L${70 * b} 156`, c[2], 10) + times(8, (i) => line(`M${-170 + i * 48} 240Q${-180 + i * 52} 400 ${-200 + i * 58} 560`, "#0d0716", 5, 'opacity=".16"')),
  apron: (c, b) => path(shoulders(b), ["#efe3da", "#a98f98"]) + path("M-46 140L0 210L46 140L70 156L20 250L0 240L-20 250L-70 156Z", "#fff6ec") + path("M-96 300Q0 276 96 300L120 560H-120Z", [c[1], c[0]]) + line("M-92 304L-70 160M92 304L70 160", c[1], 13),
  suit: (c, b) => path(shoulders(b * 1.08), [c[1], c[0]]) + oval(0, 172, 104, 40, ["#f0e6ee", "#79688e"]) + oval(0, 164, 82, 27, "#1a1026") + path("M-42 90H42V168Q0 186 -42 168Z", "#2a1b3a") + [-1, 1].map((s) => rect(s * 130 * b - 26, 252, 52, 32, c[2], 'rx="5"') + line(`M${s * 84} 206Q${s * 96} 380 ${s * 92} 560`, "#0d0716", 5, 'opacity=".3"')).join("") + circle(0, 300, 17, "#8be0d8") + glow(0, 300, 60, "#8be0d8", 0.5),
  jacket: (c, b) => path(shoulders(b * 1.05), [c[1], c[0]]) + path("M-44 140L0 260L44 140V120H-44Z", "#2a1b33") + [-1, 1].map((s) => `<g transform="scale(${s} 1)">${times(15, (i) => circle(-50 - Math.sin(i / 4.6) * 42, 126 + i * 11, 21, i % 2 ? c[2] : "#e3cbb6"))}</g>`).join("") + line("M0 290V560", "#e8d6c0", 5, 'stroke-dasharray="7 6"'),
  armour: (c, b) => path(shoulders(b), [c[1], c[0]]) + path("M-52 118Q0 146 52 118L62 180Q0 214 -62 180Z", [c[2], c[0]]) + [-1, 1].map((s) => `<g transform="scale(${s} 1)">${times(3, (i) => path(`M${-72 - i * 8} ${186 + i * 40}C${-110 * b} ${152 + i * 36} ${-186 * b} ${176 + i * 36} ${-212 * b} ${252 + i * 46}C${-176 * b} ${240 + i * 40} -120 ${240 + i * 36} ${-72 - i * 8} ${186 + i * 40}Z`, [c[2], c[0]]))}</g>`).join("") + line("M0 214V560", c[2], 4, 'opacity=".6"'),
};

const EXTRAS = {
  beard: (p) => path("M-76 -6C-76 40 -66 82 -36 112C-16 128 16 128 36 112C66 82 76 40 76 -6C66 22 52 40 30 40C14 34 -14 34 -30 40C-52 40 -66 22 -76 -6Z", [p.hair[1], p.hair[0]]) + path("M-20 58Q0 50 20 58Q0 66 -20 58Z", "#8d4a50"),
  stubble: () => blurred(5, path("M-66 20C-60 66 -36 104 0 106C36 104 60 66 66 20C40 46 -40 46 -66 20Z", "#3a2333", 'opacity=".35"')),
  glasses: () => [-1, 1].map((s) => oval(s * 34, -4, 25, 21, "#fff6dc", 'fill-opacity=".14" stroke="#e2b765" stroke-width="4"')).join("") + line("M-9 -8Q0 -14 9 -8M-59 -8L-78 -16M59 -8L78 -16", "#e2b765", 4),
  earrings: () => [-1, 1].map((s) => circle(s * 79, 24, 5, "#f0cf8a") + path(`M${s * 79} 28l7 18l-7 9l-7 -9Z`, "#f0cf8a")).join(""),
  circlet: () => line("M-78 -74Q0 -104 78 -74", "#f0cf8a", 6) + path("M0 -104l11 15l-11 19l-11 -19Z", "#b7e3f5"),
  goldcrown: () => path("M-70 -126L-82 -196L-46 -164L-26 -210L0 -170L26 -210L46 -164L82 -196L70 -126Q0 -150 -70 -126Z", ["#fbe3a4", "#b5803f"]) + circle(0, -152, 8, "#b23a5e"),
  scarf: (p) => path("M-88 -48C-104 -150 -50 -178 0 -180C50 -178 104 -150 88 -48C66 -96 -66 -96 -88 -48Z", p.accent) + line("M-84 -72C-56 -122 56 -122 84 -72M-74 -118C-40 -152 40 -152 74 -118", "#fff", 3, 'opacity=".25"') + path("M70 -110q52 -34 62 4q-10 18 -44 20q34 18 24 42q-34 -6 -50 -50Z", p.accent),
  cap: (p) => path("M-96 -76C-90 -150 -60 -186 0 -188C60 -186 90 -150 96 -76Q0 -108 -96 -76Z", p.accent) + path("M-92 -84Q0 -118 92 -84L104 -58Q0 -92 -104 -58Z", "#1c1026") + line("M-92 -88Q0 -122 92 -88", "#f0cf8a", 5),
  tricorne: (p) => path("M-150 -104C-100 -130 -84 -200 0 -204C84 -200 100 -130 150 -104C80 -120 40 -88 0 -86C-40 -88 -80 -120 -150 -104Z", p.accent) + line("M-150 -104C-80 -120 -40 -88 0 -86C40 -88 80 -120 150 -104", "#f0cf8a", 6) + path("M70 -170q60 -60 110 -30q-40 2 -50 30q-20 30 -60 36Z", "#f5ead9"),
  goggles: () => rect(-86, -112, 172, 20, "#3a2438") + [-1, 1].map((s) => oval(s * 36, -104, 31, 25, ["#d79b58", "#6b4530"]) + oval(s * 36, -104, 21, 16, ["#bdf3ee", "#3f8d98"])).join(""),
  horns: () => [-1, 1].map((s) => `<g transform="scale(${s} 1)">${path("M-54 -138C-96 -150 -120 -196 -104 -238C-88 -200 -62 -180 -26 -158Z", ["#f3d9a8", "#8a5a4a"])}</g>`).join(""),
  flowers: () => [[-74, -100], [-52, -130], [-22, -148], [12, -152], [44, -140], [70, -112]].map(([x, y], i) => times(5, (n) => circle(x + Math.cos(n * 1.257) * 9, y + Math.sin(n * 1.257) * 9, 8, ["#fff3f7", "#e9b4d8", "#f7d9a8"][i % 3])) + circle(x, y, 5, "#f0b85a")).join(""),
  scales: (p) => times(14, (i) => oval(-66 + (i % 4) * 9, -40 + Math.floor(i / 4) * 13 + (i % 2) * 4, 5, 6, p.accent, 'opacity=".55"')),
  veil: (p) => path("M-72 14Q0 40 72 14C68 66 40 108 0 110C-40 108 -68 66 -72 14Z", p.accent, 'opacity=".85"') + line("M-72 14Q0 40 72 14", "#f0cf8a", 4),
  star: () => path("M0 -108l5 14l14 5l-14 5l-5 14l-5 -14l-14 -5l14 -5Z", "#fff3c9") + glow(0, -89, 50, "#fff3c9", 0.6),
  freckles: () => { const dice = chance(4); return times(22, () => circle((dice.next() < 0.5 ? -1 : 1) * dice.between(12, 54), dice.between(12, 36), 2, "#a05a48", 'opacity=".5"')); },
};

const face = (p) => {
  const lash = p.brow ?? p.hair[0];
  const eye = (s) => `<g transform="scale(${s} 1)">${faded(0.35, path("M16 -10Q34 -28 56 -10Q36 -16 16 -10Z", "#4a2440"))}${path("M14 -4Q34 12 58 -6Q60 -9 62 -10Q56 6 36 9Q22 8 14 -4Z", "#24121f")}${path(`M12 -${p.stern ? 30 : 34}Q34 -48 64 -${p.stern ? 40 : 34}Q38 -41 13 -27Z`, lash)}</g>`;
  const skin = [[0, p.skin[0]], [1, p.skin[1]]];
  return (
    [-1, 1].map((s) => oval(s * 77, -2, 11, 20, p.skin[1])).join("") +
    path(FACE, skin) +
    inside(FACE,
      blurred(9, oval(-44, 30, 24, 16, "#e2697a", 'opacity=".28"'), oval(44, 30, 24, 16, "#e2697a", 'opacity=".2"')),
      eye(-1), eye(1),
      path("M-12 32Q0 42 12 32Q6 39 0 39Q-6 39 -12 32Z", "#6b3040", 'opacity=".55"'),
      p.extras?.includes("beard") ? "" : path("M-23 60Q-9 52 0 56Q9 52 23 60Q0 64 -23 60Z", p.lips ?? "#a04a58") + path("M-23 60Q0 64 23 60Q12 75 0 75Q-12 75 -23 60Z", p.lips ?? "#a04a58", 'opacity=".72"'),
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
  const under = worn.filter((name) => ["beard", "stubble", "freckles", "scales", "veil"].includes(name));
  const neck = path("M-40 60V132Q-44 168 -70 180Q0 214 70 180Q44 168 40 132V60Z", p.skin[1]) + blurred(6, path("M-42 78Q0 132 44 74V120Q10 160 -42 116Z", "#2c1440", 'opacity=".5"'));
  const body = CLOTHES[p.clothes](p.cloth, p.broad ?? 1, p.skin);
  const open = ["gown", "robe"].includes(p.clothes);
  const head = group(`rotate(${p.tilt ?? 0} 0 90)`, behind && "", face(p), extras(under), before, extras(worn.filter((name) => !under.includes(name))));
  const all = group(`rotate(${p.tilt ?? 0} 0 90)`, behind) + (open ? body + neck : neck + body) + head;
  const side = p.from === "right" ? -1 : 1;
  return rimLit(p.rim ?? "#d9c2ff", { dx: side * 7 * scale, dy: 4 * scale, soft: 3 * scale, strength: 0.85 }, at(x, y, scale, side < 0 ? `<g transform="scale(-1 1)">${all}</g>` : all));
}
