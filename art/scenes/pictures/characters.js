// The twelve people of the library, each before a place that belongs to them, 640 by 800.
import { beam, blurred, circle, glow, line, mist, path, rect, times } from "../kit/draw.js";
import { embers, flakes, glitter, moon, rain, ridge, sky, stars, tree } from "../kit/nature.js";
import { archWindow, candle, clock, hangingLamp, shelves, town } from "../kit/places.js";
import { bust, SKIN } from "../kit/portrait.js";

/**
 * Shared by all the pictures below. Many coordinates are plain numbers laid out for this size, so
 * changing these two stretches the full-width layers but leaves figures, windows and lamps where
 * they are.
 */
const [w, h] = [640, 800];

/**
 * Each entry is a function, so a picture's markup is built only when it is asked for. They share
 * one plan: backdrop first, then the bust at scale 1.16 near (320, 375), then any weather or
 * sparks that should pass in front of the person.
 */
export const characters = {
  // Glow and beam both start at (520, 190), the exact middle of the lamp room, which spans 484 to
  // 556 and 170 to 210. Move the three together. The ridge comes after the tower to cover its foot
  // at 560, and the rain comes last so that it falls before the face.
  ines: () =>
    sky(w, h, ["#101a30", "#274059", "#6d8798", "#b9b3a8"]) + mist({ y: 120, w, h: 420, color: "#c9d6df", strength: 0.55, seed: 4 }) +
    path("M478 560L492 210H548L562 560Z", ["#e9e1dc", "#8f94a8"]) + rect(490, 300, 62, 46, "#a8414a") + rect(485, 420, 72, 50, "#a8414a") + rect(484, 170, 72, 40, "#ffe9b0") + path("M478 172L520 132L562 172Z", "#26203a") + glow(520, 190, 210, "#ffdf9b", 0.9) + beam(520, 190, 560, 26, 190, "#ffe8b8", 0.35, -560) +
    ridge({ w, h, y: 590, rise: 60, seed: 5, paint: ["#1b2740", "#0f1626"] }) +
    bust(300, 370, 1.16, { style: "tail", hair: ["#1c1826", "#5b5a70"], skin: SKIN.rose, clothes: "oilskin", cloth: ["#a8701f", "#e2b04a", "#f0cd7c"], extras: ["freckles"], tilt: -3, rim: "#ffe3a8", from: "right", broad: 1.04 }) + rain(w, h, 130, { seed: 3 }),

  // The night view isn't clipped. It is painted first, and the wall pieces laid around it leave an
  // opening from 60 to 300 across and 120 to 450 down, so they must stay after the ridge and moon.
  // The curtains then hang over the opening. The lamp's cord equals its y, 170, so it reaches the
  // top edge.
  tobias: () =>
    rect(0, 0, w, h, ["#3a1a2c", "#1d0e1c"]) + rect(60, 120, 240, 330, ["#131a38", "#47406f"]) + stars(300, 300, 60, 4) + moon(190, 210, 30) + ridge({ w: 300, h: 450, y: 400, rise: 130, seed: 8, paint: "#8e8bb8" }) + rect(0, 0, 60, h, "#2f1524") + rect(300, 0, w, h, ["#4a2136", "#24101f"]) + rect(0, 450, w, 16, "#c08a52") + rect(0, 0, 300, 120, "#3a1a2c") + rect(52, 112, 8, 346, "#c08a52") + rect(300, 112, 8, 346, "#c08a52") + rect(0, 466, w, h, ["#3b1a2d", "#180a16"]) +
    path("M60 120Q130 190 70 450H60ZM300 120Q230 190 290 450H300Z", ["#a33a58", "#5a1d3d"]) + hangingLamp(480, 170, 90, { light: "#ffcf8a", cord: 170 }) +
    bust(340, 370, 1.16, { style: "swept", hair: ["#7a3018", "#d9793e"], skin: SKIN.fair, clothes: "uniform", cloth: ["#3b1838", "#7a3563", "#e5bd72"], extras: ["freckles"], tilt: 4, rim: "#ffd9a0", from: "right", lips: "#b3625e" }),

  // A jar's top and height use the same remainder, so its bottom stays on the board at 330: for i
  // = 3 it starts at 251 and is 79 high. Three colours against four heights repeat only after
  // twelve, so no two jars match. The round pots shift up as they grow, to end between 206 and
  // 210, by the upper board.
  noor: () =>
    rect(0, 0, w, h, ["#3a2438", "#6b3d3a", "#2b1622"]) + [210, 330].map((y) => rect(0, y, w, 10, "#a8683f")).join("") + times(9, (i) => circle(50 + i * 70, 186 - (i % 3) * 3, 20 + (i % 3) * 5, ["#c97a4a", "#7a3a34"])) + times(12, (i) => rect(20 + i * 54, 330 - 52 - (i % 4) * 9, 32, 52 + (i % 4) * 9, [["#7a8f6a", "#3f5044"], ["#d9a860", "#8a5a3a"], ["#b85a48", "#6b2c34"]][i % 3], 'rx="6"')) + hangingLamp(130, 120, 110, { cord: 120 }) + hangingLamp(520, 90, 110, { cord: 90 }) + mist({ y: 300, w, h: 420, color: "#ffdcb8", strength: 0.35, seed: 6, grain: [0.008, 0.004] }) +
    bust(320, 372, 1.16, { style: "curls", hair: ["#1d1019", "#54323c"], skin: SKIN.brown, clothes: "apron", cloth: ["#27356b", "#4a63a8", "#e9dfe6"], extras: ["scarf", "earrings"], accent: "#e0883f", tilt: 3, rim: "#ffd39a", lips: "#9c4248", broad: 0.96 }),

  // The planet, its blurred band and the ring run past the right edge on purpose and are cut by
  // the picture. The thick dark lines come after them, so they read as a window frame between the
  // person and space; the curved ones bow to 20 and 740 at the middle.
  odalys: () =>
    sky(w, h, ["#060914", "#121a38", "#2b2550"]) + stars(w, h, 260, 9) + circle(470, 250, 190, ["#e59a6a", "#6b2f52"]) + blurred(12, path("M290 230Q470 300 654 214Q470 340 290 230Z", "#ffd6a0", 'opacity=".5"')) + glow(470, 250, 340, "#ff9c6a", 0.45) + path("M240 292Q470 380 720 226Q480 330 240 292Z", "#e9c7b0", 'opacity=".7"') +
    line("M0 60Q320 -20 640 60M0 700Q320 780 640 700", "#2e2a48", 40) + line("M80 0V800", "#2e2a48", 26) +
    bust(300, 372, 1.16, { style: "crop", hair: ["#75788c", "#e4e6f0"], brow: "#5a5566", skin: SKIN.olive, clothes: "suit", cloth: ["#a3401f", "#ec8746", "#f3e6d8"], tilt: -2, rim: "#ffc79a", from: "right", stern: true, lips: "#a4545a", broad: 1.04 }),

  // Multiplying by 173 and 97 and taking remainders scatters the lights without chance, so the
  // picture is the same each time: i = 4 gives (192, 448). Dot and glow repeat the same sums and
  // must be changed together. Every third light is amber, starting with the first. The fruits
  // follow the tree so that they lie on its leaves.
  finch: () =>
    rect(0, 0, w, h, ["#0d2530", "#16404a", "#0c1a28"]) + times(7, (i) => rect(20 + i * 96, 0, 30 + (i % 3) * 12, h, ["#1f5560", "#0f2a36"]) + rect(14 + i * 96, 140 + (i % 4) * 130, 46 + (i % 3) * 12, 22, "#2f7580")) + times(16, (i) => circle(60 + ((i * 173) % 560), 60 + ((i * 97) % 520), 5, i % 3 ? "#7be8d6" : "#ffb86b") + glow(60 + ((i * 173) % 560), 60 + ((i * 97) % 520), 34, i % 3 ? "#7be8d6" : "#ffb86b", 0.7)) + glow(150, 240, 320, "#6be0d0", 0.45) + tree(570, 620, 330, "#3f3426", { seed: 8, leaves: ["#5f8f4a", "#87b35e", "#3d6b40"], depth: 6 }) + [[520, 340], [590, 420], [556, 290]].map(([x, y]) => circle(x, y, 15, ["#fff0a0", "#e0a52e"])).join("") +
    bust(310, 374, 1.16, { style: "spiky", hair: ["#136a70", "#4fd0c4"], brow: "#0f4a50", skin: SKIN.fair, clothes: "jersey", cloth: ["#3d3350", "#7a6a98", "#d9cbe9"], extras: ["goggles", "freckles"], tilt: 5, rim: "#8ff3e3", broad: 0.9 }),

  // The two bookcases end at 220 and begin at 430, and the middle panel fills 226 to 424, so a
  // thin dark seam is left on both sides. Only the seed differs between the cases, to vary the
  // books. Lamp and beam share (325, 100).
  lucan: () =>
    rect(0, 0, w, h, "#0d1118") + shelves(-10, 20, 230, 640, { rows: 7, seed: 4, wood: "#1c2228", colors: ["#3a4a4f", "#54605a", "#2d3844", "#6b6a58", "#3f3f4f"] }) + shelves(430, 20, 230, 640, { rows: 7, seed: 9, wood: "#1c2228", colors: ["#3a4a4f", "#54605a", "#2d3844", "#6b6a58", "#3f3f4f"] }) + rect(226, 0, 198, h, ["#18252b", "#0b1015"]) + hangingLamp(325, 100, 130, { cord: 100, shade: "#1f5a48", light: "#bff0b8", spread: 4 }) + beam(325, 100, 620, 110, 480, "#c9f2c0", 0.22) +
    bust(320, 380, 1.16, { style: "wet", hair: ["#12141c", "#3d4656"], skin: SKIN.fair, clothes: "coat", cloth: ["#252b36", "#59636f", "#5a1f2c"], extras: ["stubble"], tilt: -4, rim: "#c9f5cf", stern: true, dark: 0.5, lips: "#9a5c5c" }) + rain(w, h, 90, { seed: 9, color: "#bfe6d8", opacity: 0.3 }),

  // Both windows get the same sky and star seed. The moon is added after them, not inside their
  // content, so it appears once, in the left one. The last line is a red cord in the gown's third
  // colour, drawn after the bust to lie on the chest.
  seraphine: () =>
    rect(0, 0, w, h, ["#2a1d3a", "#4b3a5f", "#1d1229"]) + [120, 520].map((x) => archWindow(x, 520, 170, 430, sky(w, h, ["#1a1638", "#4d4a86", "#b7a8d6"]) + stars(w, 400, 90, 4), "#1a1026", { bars: 1, rows: 4 })).join("") + moon(120, 200, 30) + mist({ y: 60, w, h: 500, color: "#d6cdf0", strength: 0.25, seed: 5 }) + candle(590, 560, 60) + candle(50, 560, 60) +
    bust(320, 372, 1.16, { style: "crown", hair: ["#a08a68", "#f0e0bd"], brow: "#8a7252", skin: SKIN.fair, clothes: "gown", cloth: ["#5f6078", "#b3b4c9", "#c23a4e"], extras: ["earrings"], tilt: -4, rim: "#e6e0ff", lips: "#b3485a" }) + line("M250 560Q320 596 392 556", "#c23a4e", 4),

  // The blue shade reuses the mountain's own corners, such as (300, 130), (420, 330) and (500,
  // 240), so that it ends exactly on the skyline. Change a peak in both paths. The snowy ridge
  // then hides the straight foot at 560.
  tamsin: () =>
    sky(w, h, ["#294a7a", "#6f9cc4", "#e3c9c4"]) + mist({ y: 80, w, h: 360, color: "#ffffff", strength: 0.6, seed: 3 }) + path("M-20 560L150 190L210 270L300 130L420 330L500 240L680 560Z", ["#f4f1f8", "#7f9cc2"]) + path("M300 130L330 250L290 330L350 420L300 560H680L500 240L420 330Z", "#4e6b9c", 'opacity=".5"') + ridge({ w, h, y: 560, rise: 90, seed: 8, paint: ["#c5d4e8", "#7f98bd"] }) +
    bust(320, 378, 1.16, { style: "braids", hair: ["#17101a", "#4d3640"], skin: SKIN.dark, clothes: "jacket", cloth: ["#8f1f2c", "#d94a46", "#efdcc6"], tilt: 3, rim: "#ffe9d6", stern: true, lips: "#7a3038", dark: 0.28 }) + flakes(w, h, 120, { seed: 5 }),

  // Two of the five clocks share 4.17 while the others disagree. The wide glow is laid over the
  // clocks, near the candle, and before the bust, so it warms the wall and not the face.
  aurelio: () =>
    rect(0, 0, w, h, ["#182a26", "#2c3f36", "#101a1a"]) + times(8, (i) => rect(i * 84, 0, 3, h, "#4a5f4e", 'opacity=".5"')) + clock(120, 160, 74, { hours: 4.17 }) + clock(500, 130, 56, { hours: 9.1 }) + clock(330, 90, 36, { hours: 2.6 }) + clock(560, 330, 68, { hours: 4.17 }) + clock(70, 400, 52, { hours: 7.4 }) + candle(598, 600, 70) + glow(560, 560, 340, "#ffc27a", 0.35) +
    bust(320, 376, 1.16, { style: "swept", hair: ["#6a6c78", "#e3e2ea"], brow: "#7a7a86", skin: SKIN.rose, clothes: "coat", cloth: ["#123a30", "#2f7a62", "#c79a52"], extras: ["beard", "glasses"], tilt: -3, rim: "#ffd9a0", from: "right" }),

  // The wings are mirrored about x = 320: each left-hand x becomes 640 - x on the right, so -40
  // pairs with 680. Edit both halves alike. The 90 coins are scattered by remainders between y 580
  // and 769; i = 5 lands at (45, 745) with radius 12.
  vessaly: () =>
    rect(0, 0, w, h, ["#2b0f1c", "#6b2a24", "#240c14"]) + path("M320 300C220 60 60 30 -40 60C20 110 30 170 10 240C70 220 110 240 130 300C180 270 240 280 320 420ZM320 300C420 60 580 30 680 60C620 110 610 170 630 240C570 220 530 240 510 300C460 270 400 280 320 420Z", "#16060e", 'opacity=".82"') + glow(320, 620, 520, "#ffae4a", 0.7) + ridge({ w, h, y: 610, rise: 90, seed: 6, paint: ["#f4c25a", "#a3602a"] }) + times(90, (i) => circle((i * 137) % 640, 580 + ((i * 71) % 190), 8 + (i % 3) * 2, ["#ffe79a", "#b9752c"])) +
    bust(320, 374, 1.16, { style: "bun", hair: ["#8a8796", "#f3f1f8"], brow: "#8a8796", skin: SKIN.olive, clothes: "robe", cloth: ["#4f1026", "#a32a4a", "#f0c46a"], extras: ["glasses", "earrings", "scales"], accent: "#f0b85a", tilt: 3, rim: "#ffc46a", lips: "#a8323f" }) + embers(w, h, 70),

  // Sky, town and rain are passed to the window as its content, so the rain stays outside the
  // room. The curtains are painted later and overlap its left side. The nearer curtain goes over
  // the farther one, whose edge lies under it at the top, so no wall shows between them.
  anne: () =>
    rect(0, 0, w, h, ["#cdb9b4", "#a08d98"]) + archWindow(440, 560, 300, 520, sky(w, h, ["#8fa3c0", "#c9cfdc", "#eadfd6"]) + town({ x: 280, y: 470, w: 360, seed: 5, tall: [80, 170], paint: ["#cdb696", "#a08c78"], light: "#6a6678", lit: 0.6, gables: 0.1 }) + rain(w, 560, 60, { color: "#ffffff", opacity: 0.5 }), "#f3ece6", { bars: 2, rows: 4, point: 0 }) + path("M210 0Q300 300 220 800H140Q220 300 130 0Z", ["#7c8fae", "#4d5f80"]) + path("M0 0H140Q220 300 140 800H0Z", ["#8fa2c0", "#5b6d90"]) + times(5, (i) => line(`M${20 + i * 32} 0Q${70 + i * 34} 300 ${20 + i * 30} 800`, "#47587a", 4, 'opacity=".4"')) +
    bust(300, 374, 1.16, { style: "bun", hair: ["#4a2c22", "#96694a"], skin: SKIN.fair, clothes: "gown", cloth: ["#4a6590", "#8fabd0", "#f7f1ea"], tilt: -5, rim: "#fffaf0", from: "right", lips: "#bf6a70", dark: 0.24 }),

  // The 24 rays are 0.2618 radians apart, a full turn divided by 24. They start 20 outside the
  // disc and end at 240 for odd i, 268 for even. Ray 6 points straight down to y = 568, and the
  // sea, painted later from 560, covers its tip.
  circe: () =>
    sky(w, h, ["#2d4f7a", "#e08f62", "#ffd68a"]) + circle(320, 300, 170, ["#fff4c4", "#ffc25a"]) + glow(320, 300, 460, "#ffcf6b", 0.8) + times(24, (i) => line(`M${320 + Math.cos(i * 0.2618) * 190} ${300 + Math.sin(i * 0.2618) * 190}L${320 + Math.cos(i * 0.2618) * (i % 2 ? 240 : 268)} ${300 + Math.sin(i * 0.2618) * (i % 2 ? 240 : 268)}`, "#fff0b8", 6, 'opacity=".7"')) + rect(0, 560, w, h, ["#c47a5c", "#2d4468"]) + glitter(320, 566, 220, 200, "#fff0b8") +
    bust(320, 376, 1.16, { style: "loose", hair: ["#7a3618", "#e6984a"], skin: SKIN.olive, clothes: "robe", cloth: ["#b3691c", "#f0b445", "#fff0c0"], extras: ["flowers", "earrings"], tilt: 4, rim: "#fff0b0", lips: "#a83c3c", stern: true }) + embers(w, h, 30, "#fff3c4"),
};
