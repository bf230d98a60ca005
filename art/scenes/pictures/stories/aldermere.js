/*
 * Paints a castle at sunset above water that mirrors it, with small lights afloat. The upper scene
 * is built once as a string, then used for the view and for its reflection below y 384.
 * Coordinates suit a picture about 960 wide.
 */
import { at, blurred, faded, glow, mist, path, rect, reflected, times } from "../../kit/draw.js";
import { pine, ridge, sky } from "../../kit/nature.js";
import { castle, GREAT_CASTLE } from "../../kit/places.js";

export default (w, h) => {
  // Whatever is added to this string also shows in the water.
  const palace =
    sky(w, h, ["#2b2456", "#8a4f80", "#f09a72", "#ffd9a0"]) +
    glow(480, 300, 480, "#ffc27a", 0.6) +
    mist({ y: 30, w, h: 300, color: "#ffd0b8", strength: 0.5, seed: 12 }) +
    ridge({ w, h, y: 360, rise: 140, seed: 27, paint: ["#9a5a84", "#d98a7c"] }) +
    path("M230 380L290 350H670L730 380Z", "#3a1f44") +
    castle(480, 354, 1.05, GREAT_CASTLE, {
      paint: ["#6a3a68", "#3d2048"],
      roof: ["#c9704c", "#6b2f4a"],
      light: "#ffe09a",
    }) +
    rect(0, 366, 250, 10, "#3a1f44") +
    rect(710, 366, 250, 10, "#3a1f44") +
    times(6, (i) => rect(20 + i * 42, 366, 8, 20, "#3a1f44") + rect(726 + i * 42, 366, 8, 20, "#3a1f44"));
  // The dark tint must follow the reflection, and the lights follow the tint so that they stay
  // bright.
  return (
    palace +
    reflected(384, w, 220, palace, { strength: 0.85, ripple: 20 }) +
    rect(0, 384, w, 220, [
      [0, "#2b1a44", 0.05],
      [1, "#1a0f2c", 0.75],
    ]) +
    times(16, (i) => {
      // Remainders spread the lights without chance. Light 1 is at 211, 487, and its glow is 34 +
      // 13.4 wide, as lower ones count as nearer.
      const [x, y] = [(i * 211) % 940, 420 + ((i * 67) % 150)];
      return (
        glow(x, y, 34 + (y - 420) * 0.2, "#ffc46a", 0.8) +
        path(`M${x - 6} ${y + 4}L${x - 4} ${y - 7}H${x + 4}L${x + 6} ${y + 4}Z`, "#ffe6a8")
      );
    }) +
    glow(480, 540, 120, "#ffe08a", 0.7, 0.5) +
    at(
      480,
      562,
      0.72,
      blurred(
        3,
        faded(
          0.6,
          path("M-70 0L-82 -60L-46 -34L-26 -76L0 -40L26 -76L46 -34L82 -60L70 0Q0 -18 -70 0Z", ["#ffeeb0", "#c98a3c"]),
        ),
      ),
    ) +
    pine(40, 610, 250, "#1c0f26", 2) +
    pine(925, 612, 280, "#1c0f26", 5)
  );
};
