/*
 * Paints a wrecked ship leaning in the sand at sunset, with a line of covered wagons and some
 * travellers passing it. Two dune shapes split the picture into depths: the first buries the lower
 * hull, and the second lies in front of the wagons' ground.
 */
import { at, circle, glow, group, line, mist, path, rect, times } from "../../kit/draw.js";
import { embers, ridge, sky } from "../../kit/nature.js";
import { figure, wolf } from "../../kit/people.js";

/**
 * The ship leans as one group, so its portholes and ropes keep their places on the hull; those
 * with i of 0, 3 and 6 are lit. Wagons are 104 apart and alternate between 470 and 482 in height,
 * which makes the row uneven. The fire's glow and embers come last to shine over the people.
 */
export default (w, h) =>
  sky(w, h, ["#5a1f3a", "#c2503c", "#f7a04f", "#ffd98c"]) +
  circle(660, 230, 92, ["#fff3c0", "#ffc05c"]) +
  glow(660, 230, 420, "#ffd27a", 0.8) +
  mist({ y: 160, w, h: 260, color: "#ffcf9a", strength: 0.5, seed: 4 }) +
  ridge({ w, h, y: 420, rise: 90, seed: 22, paint: ["#b3523c", "#d9803f"] }) +
  group(
    "rotate(-17 330 400)",
    path("M40 250H590L556 440Q330 480 110 440Z", ["#6b2f33", "#32151f"]),
    rect(150, 170, 170, 82, ["#7a3a38", "#4a2026"]),
    rect(210, 110, 40, 62, "#4a2026"),
    line("M430 250V90M430 110L590 250M430 110L330 250", "#32151f", 5),
    times(9, (i) => circle(130 + i * 50, 300, 9, i % 3 ? "#1f0d14" : "#ffcf7a")),
    times(12, (i) => line(`M${90 + i * 40} 330v${40 + (i % 4) * 14}`, "#b3643f", 3, 'opacity=".6"')),
  ) +
  path("M0 470Q260 400 520 450T960 430V600H0Z", ["#d98a4a", "#8a4436"]) +
  times(5, (i) =>
    at(
      470 + i * 104,
      470 + (i % 2) * 12,
      0.86,
      path("M-40 -30Q-42 -80 0 -82Q42 -80 40 -30Z", ["#fbe9c8", "#c99a74"]),
      rect(-46, -32, 92, 20, "#4f2426"),
      circle(-26, -8, 15, "#2c1219"),
      circle(26, -8, 15, "#2c1219"),
      circle(-26, -8, 10, "#8a4a38"),
      circle(26, -8, 10, "#8a4a38"),
    ),
  ) +
  path("M0 540Q300 480 600 530T960 510V600H0Z", ["#8a4436", "#3d1a24"]) +
  figure(230, 552, 128, "worker", "#3a1220", { rim: "#ffd08a", from: "right", wear: ["hair"] }) +
  wolf(320, 556, 40, "#32131f", { eye: "#ffe08a" }) +
  [
    [420, 74],
    [448, 60],
    [392, 78],
  ]
    .map(([x, t]) => figure(x, 540, t, "cloak", "#4a1a26", { rim: "#ffd08a", from: "right" }))
    .join("") +
  glow(560, 520, 110, "#ffb04a", 0.8) +
  embers(w, h, 50);
