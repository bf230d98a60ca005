// Candles, lanterns and lamps, each with the light it gives.
import { glow, line, oval, path, rect, times } from "./draw.js";

export const WARM = "#ffcf8a";

/**
 * `y` is the foot of the candle, and the other heights are multiples of `h`. With y = 100 and h =
 * 20 the wax ends at 80 and the flame runs from 79.6 up to 69. The flame comes after the glow to
 * stay crisp.
 */
export const candle = (x, y, h, { wax = "#f3dfc4", light = "#ffc27a", strength = 0.8 } = {}) =>
  rect(x - h * 0.09, y - h, h * 0.18, h, [wax, "#a98a94"]) +
  glow(x, y - h * 1.2, h * 3.4, light, strength) +
  path(
    `M${x} ${y - h * 1.55}C${x + h * 0.16} ${y - h * 1.25} ${x + h * 0.1} ${y - h * 1.02} ${x} ${y - h * 1.02}C${x - h * 0.1} ${y - h * 1.02} ${x - h * 0.16} ${y - h * 1.25} ${x} ${y - h * 1.55}Z`,
    ["#fff6dc", light],
  );

/**
 * `x` and `y` mark the middle of the body, not the hook. The glow is painted before glass and
 * metal, so the frame stays dark against it. `cord` is a length upwards from just below the tip of
 * the roof, and 0 draws none.
 */
export function lantern(x, y, size, { light = "#ffb765", metal = "#1c1224", strength = 0.8, cord = 0 } = {}) {
  const s = size;
  return (
    (cord ? line(`M${x} ${y - s * 0.8}v${-cord}`, metal, s * 0.05) : "") +
    glow(x, y, s * 4.2, light, strength) +
    path(`M${x - s * 0.32} ${y - s * 0.45}h${s * 0.64}l${s * 0.08} ${s * 0.95}h${-s * 0.8}Z`, ["#fff0c9", light]) +
    path(`M${x - s * 0.42} ${y - s * 0.42}L${x} ${y - s * 0.85}L${x + s * 0.42} ${y - s * 0.42}Z`, metal) +
    rect(x - s * 0.44, y + s * 0.46, s * 0.88, s * 0.1, metal) +
    line(`M${x} ${y - s * 0.4}v${s * 0.86}`, metal, s * 0.05)
  );
}

/**
 * The three ribs are ovals of full height and growing width, 0.28, 0.54 and 0.8 of `r`, which
 * makes the flat shape look round.
 */
export const paperLantern = (x, y, r, color = "#ff8d5c", strength = 0.6) =>
  glow(x, y, r * 4, color, strength) +
  oval(x, y, r, r * 0.82, ["#ffe2a8", color]) +
  times(3, (i) =>
    oval(
      x,
      y,
      r * (0.28 + i * 0.26),
      r * 0.82,
      "none",
      `stroke="#7b2b34" stroke-opacity=".35" stroke-width="${r * 0.05}"`,
    ),
  ) +
  rect(x - r * 0.3, y - r * 0.94, r * 0.6, r * 0.16, "#4b1b2b") +
  rect(x - r * 0.3, y + r * 0.78, r * 0.6, r * 0.14, "#4b1b2b");

/**
 * `y` is the lower rim of the shade. By default the cord is as long as `y`, so it reaches height
 * 0. The shade comes last and hides the upper part of the light.
 */
export const hangingLamp = (
  x,
  y,
  size,
  { cord = y, shade = "#241430", light = WARM, strength = 0.75, spread = 3.6 } = {},
) =>
  line(`M${x} ${y - cord}V${y - size * 0.4}`, shade, 2) +
  glow(x, y + size * 0.2, size * spread, light, strength) +
  oval(x, y + size * 0.02, size * 0.42, size * 0.1, "#fff4d6") +
  path(
    `M${x - size * 0.5} ${y}Q${x - size * 0.44} ${y - size * 0.36} ${x - size * 0.1} ${y - size * 0.44}h${size * 0.2}Q${x + size * 0.44} ${y - size * 0.36} ${x + size * 0.5} ${y}Z`,
    shade,
  );

export function chandelier(x, y, size, { arms = 7, metal = "#c79a62", light = "#ffd796", cord = y } = {}) {
  // A ring is a circle seen almost from the side, so its height is 0.16 of its width. The candles
  // use the same factor, which keeps their feet on the ring; change both together.
  const ring = (r, dy, count, tall) =>
    oval(x, y + dy, r, r * 0.16, "none", `stroke="${metal}" stroke-width="${size * 0.022}"`) +
    times(count, (i) => {
      const a = (i / count) * Math.PI * 2 + 0.2;
      // The candle light is weak here because the glows overlap and add up.
      return candle(x + Math.cos(a) * r, y + dy + Math.sin(a) * r * 0.16, tall, { light, strength: 0.34 });
    });
  // The upper ring is smaller and has half the candles, rounded up: 7 arms give 7 below and 4
  // above.
  return (
    glow(x, y, size * 2.1, light, 0.5) +
    line(`M${x} ${y - cord}V${y}`, metal, size * 0.02) +
    line(
      `M${x - size * 0.5} ${y + size * 0.1}Q${x - size * 0.2} ${y - size * 0.1} ${x} ${y - size * 0.32}Q${x + size * 0.2} ${y - size * 0.1} ${x + size * 0.5} ${y + size * 0.1}`,
      metal,
      size * 0.018,
    ) +
    ring(size * 0.5, size * 0.1, arms, size * 0.1) +
    ring(size * 0.27, -size * 0.1, Math.ceil(arms / 2), size * 0.08)
  );
}
