/*
 * Paints two figures on either side of a garden wall with a beehive in its middle. Painting order
 * gives the depth: the wall and the grass hide the first figure's lower part, and the second
 * figure comes last, in front of everything.
 */
import { chance, circle, line, mist, path, rect, times } from "../../kit/draw.js";
import { ridge, sky } from "../../kit/nature.js";
import { figure } from "../../kit/people.js";
import { cottage } from "../../kit/props.js";

export default (w, h) => {
  // Flowers and bees share these dice, so a change to the flowers moves the bees too. Each bee's
  // offset is a product of two draws, which gathers the swarm near the hive.
  const dice = chance(5);
  return (
    sky(w, h, ["#7fb0d6", "#cfe3e6", "#fbeecb"]) +
    mist({ y: 0, w, h: 220, color: "#ffffff", strength: 0.7, seed: 8 }) +
    ridge({ w, h, y: 360, rise: 60, seed: 4, paint: ["#a9c48c", "#7fa06c"] }) +
    cottage(190, 380, 1.9, "#f3e6d2", "#b5764a", "#5a6a84") +
    cottage(780, 380, 1.9, "#e6d3dc", "#6a5a74", "#5a6a84") +
    rect(0, 378, w, h, ["#8fb36c", "#4a7048"]) +
    times(130, () => {
      const x = dice.between(0, w);
      const y = dice.between(440, 600);
      // Leaves a gap 80 wide around x 480, where the hive will stand. A skipped flower uses only
      // its two draws for x and y.
      return Math.abs(x - 480) < 40
        ? ""
        : line(`M${x} ${y}v-${dice.between(14, 34)}`, "#4f7a48", 2) +
            circle(x, y - 26, dice.between(3, 7), dice.pick(["#e86a7a", "#f7c65c", "#b58ad9", "#fff6ec"]));
    }) +
    figure(330, 560, 236, "gown", ["#9a74b0", "#5f3f74"], {
      hair: "#a8a4b4",
      wear: ["bun"],
      rim: "#fff6dc",
      from: "right",
    }) +
    rect(0, 420, w, 116, ["#a8968a", "#7d6c66"]) +
    times(4, (row) =>
      times(26, (i) =>
        rect(
          i * 39 - (row % 2) * 18,
          424 + row * 28,
          36,
          25,
          ["#c9b8a8", "#b3a092", "#d6c8b8", "#a89890"][(row * 3 + i * 5) % 4],
          'rx="6"',
        ),
      ),
    ) +
    rect(-10, 406, w + 20, 20, ["#f3e8d8", "#bfae9e"], 'rx="6"') +
    rect(0, 536, w, 64, ["#5f8a50", "#45693f"]) +
    path("M438 408Q424 480 480 524Q536 480 522 408Q480 396 438 408Z", ["#d99a3a", "#6b3f1c"]) +
    times(80, () =>
      circle(
        480 + dice.between(-1, 1) * dice.between(10, 170),
        460 + dice.between(-1, 1) * dice.between(10, 130),
        2.8,
        dice.next() < 0.5 ? "#3d2614" : "#e0a02e",
      ),
    ) +
    figure(690, 590, 286, "coat", ["#8a6a4c", "#5a3f34"], { hair: "#4a3a34", wear: ["hat"], rim: "#fff6dc" })
  );
};
