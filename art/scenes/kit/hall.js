// A long vaulted hall seen down its length: one arch behind another, hazier with distance.
import { glow, line, path, times } from "./draw.js";
import { archShape } from "./places.js";

const mix = (a, b, t) =>
  `#${[1, 3, 5]
    .map((i) =>
      Math.round(Number.parseInt(a.slice(i, i + 2), 16) * (1 - t) + Number.parseInt(b.slice(i, i + 2), 16) * t)
        .toString(16)
        .padStart(2, "0"),
    )
    .join("")}`;

/**
 * `end` is drawn at the far end, `between(i, box)` in front of arch i, from far to near. A box describes that arch: its
 * middle `x`, its `floor`, its width `w` and height `h`, and its `scale` (1 is the nearest).
 */
export function hall({
  w,
  h,
  x = w / 2,
  eye = h * 0.56,
  arches = 6,
  wide = w * 0.98,
  tall = h * 1.02,
  drop = h * 0.5,
  far,
  near,
  floor,
  end,
  between = () => "",
  shrink = 0.72,
  point = 0.6,
  tiles = true,
}) {
  const boxes = Array.from({ length: arches }, (_, i) => {
    const scale = shrink ** (arches - 1 - i);
    return { scale, x, floor: eye + drop * scale, w: wide * scale, h: tall * scale };
  });
  const back = boxes[0];
  const ground =
    path(`M0 ${h}V${back.floor}H${w}V${h}Z`, floor) +
    (tiles
      ? times(19, (i) =>
          line(
            `M${x + (i - 9) * back.w * 0.09} ${back.floor}L${x + ((i - 9) * back.w * 0.09 * (h - eye)) / (back.floor - eye)} ${h}`,
            far,
            1,
            'opacity=".28"',
          ),
        ) +
        times(12, (i) => {
          const y = eye + (back.floor - eye) * 1.28 ** i;
          return y < h ? line(`M0 ${y}H${w}`, far, 1 + i * 0.12, 'opacity=".22"') : "";
        })
      : "");
  const arch = (box, i) => {
    const t = (i / (arches - 1)) ** 0.85;
    const [stone, edge] = [mix(far, near, t), mix(far, near, Math.max(0, t - 0.28))];
    const opening = archShape(box.x, box.floor, box.w, box.h, point);
    const shaft = box.w * 0.035;
    const open = (d) => d.slice(0, -1);
    return (
      `<path d="M0 0H${w}V${box.floor}H0Z${opening}" fill="${stone}" fill-rule="evenodd"/>` +
      `<path d="${open(opening)}" fill="none" stroke="${edge}" stroke-width="${shaft}"/>` +
      `<path d="${open(archShape(box.x, box.floor, box.w * 0.93, box.h * 0.965, point))}" fill="none" stroke="${mix(edge, "#ffffff", 0.1)}" stroke-width="${shaft * 0.22}" opacity=".5"/>` +
      [-1, 1]
        .map((side) =>
          path(
            `M${box.x + (side * box.w) / 2 - shaft * 1.3} ${box.floor}h${shaft * 2.6}l${-shaft * 0.5} ${-shaft * 1.3}h${-shaft * 1.6}Z`,
            edge,
          ),
        )
        .join("")
    );
  };
  return end(back) + ground + boxes.map((box, i) => arch(box, i) + between(i, box)).join("");
}

export const floorLight = (box, color, strength = 0.4) =>
  glow(box.x, box.floor + box.w * 0.06, box.w * 0.6, color, strength, 0.24);
