/*
 * Paints the phone from back to front: side keys, case, bezel, screen, dividing lines and then the
 * controls. `phone` has `control` turn the list into SVG pieces and joins them into the frame. The
 * round buttons take their fill from the gradient in `buttonGlass`, so it must stay in the `defs`.
 */
import { buttonGlass, glassButton } from "./glass-button.mjs";
import { lavender } from "./logo.mjs";
import { lettering } from "./wordmark.mjs";

/**
 * The phone that is shown over a story, 720 by 1280. Its controls are only painted: the page puts its own buttons over
 * them, and its content between the two rows.
 */
const controls = [
  { x: 112, y: 118, size: 84, picture: "back-arrow" },
  { x: 608, y: 118, size: 84, picture: "gear-six" },
  { x: 152, y: 1134, size: 92, picture: "chat-teardrop-text", label: "RP" },
  { x: 360, y: 1134, size: 92, picture: "house", label: "Home" },
  { x: 568, y: 1134, size: 92, picture: "address-book", label: "Contacts" },
];

export async function phone() {
  // The drawings are measured at the same time, but `Promise.all` returns them in list order.
  const painted = await Promise.all(controls.map(control));
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 720 1280">
    <defs>
      <linearGradient id="case" x1="40" y1="0" x2="680" y2="1280" gradientUnits="userSpaceOnUse">
        <stop offset="0" stop-color="${lavender.bright}"/>
        <stop offset=".18" stop-color="${lavender.deep}"/>
        <stop offset=".5" stop-color="#3a1f57"/>
        <stop offset=".82" stop-color="${lavender.deep}"/>
        <stop offset="1" stop-color="${lavender.middle}"/>
      </linearGradient>
      <linearGradient id="screen" x1="0" y1="40" x2="0" y2="1240" gradientUnits="userSpaceOnUse">
        <stop offset="0" stop-color="#2f1a48"/>
        <stop offset=".3" stop-color="#1c1129"/>
        <stop offset="1" stop-color="#140d1d"/>
      </linearGradient>
      ${buttonGlass}
    </defs>
    <path d="M6 300V420M6 450V570M714 360V520" stroke="${lavender.deep}" stroke-width="10" stroke-linecap="round"/>
    <rect x="8" y="8" width="704" height="1264" rx="96" fill="url(#case)"/>
    <rect x="20" y="20" width="680" height="1240" rx="84" fill="#0b0611"/>
    <rect x="36" y="36" width="648" height="1208" rx="70" fill="url(#screen)"/>
    <rect x="290" y="58" width="140" height="12" rx="6" fill="#0b0611"/>
    <path d="M72 184H648M72 1064H648" stroke="${lavender.middle}" stroke-opacity=".35" stroke-width="2"/>
    ${painted.join("")}
  </svg>`;
}

/**
 * Gives the button and, where there is one, its label below.
 */
async function control(button) {
  const { x, y, size, label } = button;
  // The label is a path, so the picture needs no font when it is rendered. Its baseline for the
  // lower row is 1134 + 46 + 36 = 1216, above the screen's end at 1244. Without a label the empty
  // string keeps "undefined" out of the SVG.
  const name = label ? `<path d="${lettering(label, x, y + size / 2 + 36, 28)}" fill="${lavender.bright}"/>` : "";
  return (await glassButton(button)) + name;
}
