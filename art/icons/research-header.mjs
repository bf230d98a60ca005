/*
 * Composes the picture in layers: a soft glow, dotted curves, the lens handle, the globe with its
 * rim, and the finds on glass buttons. The curves run from centre to centre, and the globe and
 * buttons painted later hide their ends. `researchHeader` waits for `glassButton` to draw the
 * finds before it builds the string.
 */
import { buttonGlass, glassButton } from "./glass-button.mjs";
import { lavender } from "./logo.mjs";

/** The header picture of the web research screen, 1200 by 420: a lens over the world, with things to find around it. */
const finds = [
  { x: 122, y: 250, size: 74, picture: "castle-turret" },
  { x: 262, y: 108, size: 92, picture: "book-open" },
  { x: 358, y: 300, size: 82, picture: "crown" },
  { x: 850, y: 96, size: 82, picture: "map-trifold" },
  { x: 946, y: 272, size: 92, picture: "scroll" },
  { x: 1084, y: 136, size: 74, picture: "sailboat" },
];

/**
 * The curves, the globe and its rim follow this centre. The handle, the globe's grid lines and the
 * highlight have fixed coordinates around 600 186, so they must be moved by hand with it.
 */
const lens = { x: 600, y: 186 };

/**
 * Each curve bends towards a point halfway across and 60 above its find. For the find at 122 250
 * that is x = (122 + 600) / 2 = 361 and y = 190.
 */
export async function researchHeader() {
  // The drawings bring their own gradients with the same ids. That works in one SVG because those
  // definitions are identical.
  const drawn = await Promise.all(finds.map(glassButton));
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1200 420">
    <defs>
      <radialGradient id="world" cx=".36" cy=".3" r=".8">
        <stop offset="0" stop-color="${lavender.middle}"/>
        <stop offset=".5" stop-color="${lavender.deep}"/>
        <stop offset="1" stop-color="${lavender.shade}"/>
      </radialGradient>
      <linearGradient id="metal" x1="470" y1="50" x2="760" y2="380" gradientUnits="userSpaceOnUse">
        <stop offset="0" stop-color="${lavender.light}"/>
        <stop offset=".5" stop-color="${lavender.bright}"/>
        <stop offset="1" stop-color="${lavender.middle}"/>
      </linearGradient>
      <radialGradient id="night" cx=".5" cy=".45" r=".5">
        <stop offset="0" stop-color="${lavender.glow}" stop-opacity=".42"/>
        <stop offset="1" stop-color="${lavender.glow}" stop-opacity="0"/>
      </radialGradient>
      ${buttonGlass}
    </defs>
    <ellipse cx="600" cy="196" rx="520" ry="210" fill="url(#night)"/>
    <g fill="none" stroke="${lavender.middle}" stroke-opacity=".6" stroke-width="2.5" stroke-dasharray="2 9" stroke-linecap="round">
      ${finds.map(({ x, y }) => `<path d="M${lens.x} ${lens.y}Q${(x + lens.x) / 2} ${y - 60} ${x} ${y}"/>`).join("")}
    </g>
    <path d="M694 280L800 386" stroke="url(#metal)" stroke-width="34" stroke-linecap="round"/>
    <path d="M716 302L796 382" stroke="${lavender.deep}" stroke-width="14" stroke-linecap="round"/>
    <circle cx="${lens.x}" cy="${lens.y}" r="126" fill="url(#world)"/>
    <g fill="none" stroke="${lavender.bright}" stroke-opacity=".75" stroke-width="4">
      <ellipse cx="600" cy="186" rx="56" ry="122"/>
      <path d="M600 62V310M478 186H722M494 124Q600 156 706 124M494 248Q600 216 706 248"/>
    </g>
    <circle cx="${lens.x}" cy="${lens.y}" r="128" fill="none" stroke="url(#metal)" stroke-width="18"/>
    <path d="M510 140A104 104 0 0 1 562 90" fill="none" stroke="#fff" stroke-opacity=".8" stroke-width="10" stroke-linecap="round"/>
    ${drawn.join("")}
  </svg>`;
}
