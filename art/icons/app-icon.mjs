import { lavender, mark } from "./logo.mjs";

/** The installed app's icon: the mark in a night sky. Systems that cut their own shape get the full square. */
export const appIcon = ({ corner, markSize }) => `
  <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 512 512">
    <defs>
      <radialGradient id="sky" cx=".42" cy=".36" r=".78">
        <stop offset="0" stop-color="#4a2872"/>
        <stop offset=".55" stop-color="#2a1640"/>
        <stop offset="1" stop-color="#140d1d"/>
      </radialGradient>
    </defs>
    <rect width="512" height="512" rx="${corner}" fill="url(#sky)"/>
    <svg x="${(512 - markSize) / 2}" y="${(512 - markSize) / 2}" width="${markSize}" height="${markSize}"
      viewBox="0 0 512 512">${mark(lavender)}</svg>
  </svg>`;
