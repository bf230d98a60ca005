/*
 * Layers a snowbound hut between bands of mist, as one SVG string running from the far sky to the
 * near snow. The near snow bank is added after the hut and its smoke, and the figure, wolf and
 * tracks after that bank so that it cannot cover them. Flakes and a last mist go over the whole
 * scene.
 */
import { at, blurred, circle, glow, line, mist, oval, path, rect, times } from "../../kit/draw.js";
import { flakes, sky } from "../../kit/nature.js";
import { figure, wolf } from "../../kit/people.js";

/**
 * Smoke is placed in picture coordinates, so it does not follow the hut: the chimney top lands
 * near (655, 332), and the first puff sits at (664, 322). By i = 6 the puffs reach (784, 262),
 * with radius 26 and opacity 0.18; at i = 9 the opacity formula would go below zero.
 */
export default (w, h) =>
  sky(w, h, ["#16284a", "#466a98", "#a9c3dc"]) +
  mist({ y: -40, w, h: 480, color: "#f2f8ff", strength: 0.75, seed: 9, grain: [0.003, 0.009] }) +
  path("M120 600L470 60L560 190L640 130L980 600Z", ["#eef4fc", "#7c9cc6"]) +
  path("M470 60L500 200L450 300L540 420L480 600H980L640 130L560 190Z", "#46689c", 'opacity=".45"') +
  mist({ y: 200, w, h: 280, color: "#f5faff", strength: 0.8, seed: 3 }) +
  path("M0 470Q260 390 520 450T960 430V600H0Z", ["#e3edf8", "#8ba8cc"]) +
  at(
    610,
    462,
    1.25,
    path("M-62 -44H62V0H-62Z", ["#5a3b34", "#2c1d24"]),
    times(5, (i) => line(`M-62 ${-38 + i * 9}H62`, "#1c1218", 1.4, 'opacity=".5"')),
    path("M-78 -40L-6 -92L78 -40L70 -32L-6 -80L-70 -32Z", "#f7fbff"),
    path("M-62 -42L-6 -82L62 -42Z", "#4a3230"),
    rect(-34, -34, 26, 20, "#ffd07c"),
    line("M-21 -34V-14M-34 -24H-8", "#2c1d24", 2),
    rect(18, -34, 20, 34, "#1f141c"),
    rect(30, -104, 12, 34, "#3b2a30"),
    glow(-21, -24, 150, "#ffbd66", 0.95),
  ) +
  blurred(
    7,
    times(7, (i) => circle(664 + i * 20, 322 - i * 10, 8 + i * 3, "#ffffff", `opacity="${0.6 - i * 0.07}"`)),
  ) +
  path("M0 530Q240 450 560 520T960 500V600H0Z", ["#c5d7eb", "#5f82b2"]) +
  figure(420, 520, 78, "worker", "#a32a34", { hair: "#22141c", rim: "#ffd9a0", from: "right" }) +
  wolf(356, 526, 32, "#2c3450", { eye: "#ffe6a0" }) +
  times(9, (i) => oval(300 - i * 34, 536 + i * 6, 6, 3, "#6c8fbc", 'opacity=".6"')) +
  flakes(w, h, 420, { seed: 6, size: 2.6, opacity: 0.95 }) +
  mist({ y: 330, w, h: 300, color: "#ffffff", strength: 0.4, seed: 14 });
