import sharp from "sharp";

/**
 * The light that all drawings share: glass from lavender to plum with a shaded rim, near-white lines and a soft glow.
 * The lines are brightest at the top, and the glass is much darker than they are.
 */
const light = `
  <linearGradient id="line" x1="60" y1="20" x2="190" y2="236" gradientUnits="userSpaceOnUse">
    <stop offset="0" stop-color="#ffffff"/>
    <stop offset=".5" stop-color="#fdf4ff"/>
    <stop offset="1" stop-color="#d9b4fb"/>
  </linearGradient>
  <linearGradient id="glass" x1="0" y1="24" x2="0" y2="232" gradientUnits="userSpaceOnUse">
    <stop offset="0" stop-color="#552a86"/>
    <stop offset="1" stop-color="#32154f"/>
  </linearGradient>
  <linearGradient id="face" x1="0" y1="24" x2="0" y2="232" gradientUnits="userSpaceOnUse">
    <stop offset="0" stop-color="#9a5fe0"/>
    <stop offset="1" stop-color="#6a34a6"/>
  </linearGradient>
  <radialGradient id="shine" cx="88" cy="70" r="120" gradientUnits="userSpaceOnUse">
    <stop offset="0" stop-color="#fff" stop-opacity=".22"/>
    <stop offset="1" stop-color="#fff" stop-opacity="0"/>
  </radialGradient>
  <filter id="rim" x="0" y="0" width="256" height="256" filterUnits="userSpaceOnUse">
    <feGaussianBlur in="SourceAlpha" stdDeviation="9"/>
    <feOffset dy="-10" result="lifted"/>
    <feComposite in="SourceAlpha" in2="lifted" operator="out" result="edge"/>
    <feFlood flood-color="#240c40" flood-opacity=".55"/>
    <feComposite in2="edge" operator="in" result="shade"/>
    <feMerge><feMergeNode in="SourceGraphic"/><feMergeNode in="shade"/></feMerge>
  </filter>
  <filter id="raised" x="0" y="0" width="256" height="256" filterUnits="userSpaceOnUse">
    <feGaussianBlur in="SourceAlpha" stdDeviation="3"/>
    <feOffset dy="4"/>
    <feComponentTransfer><feFuncA type="linear" slope=".5"/></feComponentTransfer>
    <feMerge><feMergeNode/><feMergeNode in="SourceGraphic"/></feMerge>
  </filter>`;

/** A drawing with its light, on the 256-unit square that all drawings share. */
function lit(drawing) {
  return `<defs>${light}${drawing.slice(1).map(gapAround).join("")}</defs>
    ${drawing.map(litPart).join("")}`;
}

function litPart(part, place, drawing) {
  const inFront = drawing[place + 1];
  const gap = inFront && !inFront.inside ? `mask="url(#gap${place + 1})"` : "";
  return `<g ${gap}>
    <g filter="url(#rim)">
      <g fill="url(#glass)">${shapes(part.glass)}</g>
      <g fill="url(#face)">${shapes(part.face)}</g>
    </g>
    <g fill="url(#shine)">${shapes([...part.glass, ...part.face])}</g>
    <g filter="url(#raised)">
      <g fill="url(#line)">${shapes(part.ink)}</g>
      <g stroke="url(#line)" ${pen(part)}>${shapes(part.pen)}</g>
    </g>
  </g>`;
}

/** Cuts a gap around a part in front, so that it stands out from what is behind it. */
function gapAround(part, place) {
  return `<mask id="gap${place + 1}" x="0" y="0" width="256" height="256" maskUnits="userSpaceOnUse">
    <rect width="256" height="256" fill="#fff"/>
    <g stroke="#000" stroke-width="30" stroke-linejoin="round">
      ${shapes([...part.glass, ...part.face, ...part.ink])}
    </g>
    <g stroke="#000" ${pen({ penWidth: part.penWidth + 30 })}>${shapes(part.pen)}</g>
  </mask>`;
}

const shadowOf = (part) =>
  `<g stroke="none">${shapes([...part.glass, ...part.face, ...part.ink])}</g>
  <g ${pen(part)}>${shapes(part.pen)}</g>`;

const pen = ({ penWidth }) => `fill="none" stroke-width="${penWidth}" stroke-linecap="round" stroke-linejoin="round"`;

const shapes = (list) => list.map((shape) => `<path d="${shape}"/>`).join("");

/** The square to show, chosen so that all drawings look equally large. */
async function frameOf(drawing) {
  const lines = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="-32 -32 320 320" width="320" height="320">
    <g stroke="#000">${drawing.map(shadowOf).join("")}</g></svg>`;
  const { info } = await sharp(Buffer.from(lines)).trim().toBuffer({ resolveWithObject: true });
  const left = -info.trimOffsetLeft - 32;
  const top = -info.trimOffsetTop - 32;
  const side = Math.max(info.width, info.height, 172) + 20;
  return { x: left + (info.width - side) / 2, y: top + (info.height - side) / 2, side };
}

/** A drawing with its light, as a separate square picture. */
export async function litSquare(drawing) {
  const { x, y, side } = await frameOf(drawing);
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="${x} ${y} ${side} ${side}">${lit(drawing)}</svg>`;
}
