/**
 * The mark: a Z folded from one ribbon of light, held by a crescent moon, with
 * the evening star where the crescent opens.
 */
export const lavender = {
  light: "#fffaff",
  bright: "#e9ccff",
  middle: "#b27be8",
  deep: "#6a3a9e",
  shade: "#32154f",
  glow: "#a667f0",
};

/**
 * Needs the same keys as `lavender`, because `mark` writes them straight into the SVG and a
 * missing one would appear there as "undefined".
 */
export const teal = {
  light: "#f8fffe",
  bright: "#b8f5ee",
  middle: "#4fc7c4",
  deep: "#1f7a86",
  shade: "#0b3440",
  glow: "#38c9c4",
};

/**
 * The upper bar of the Z. `letter` draws it again after a half turn about 256 256, which gives the
 * lower bar.
 */
const bar = "M112 214C116 164 146 138 200 138H396L336 196H204C160 196 134 198 112 214z";
/**
 * The diagonal maps onto itself in that half turn (404 138 becomes 108 374), so it meets both bars
 * alike. Keep this symmetry when changing a corner.
 */
const fold = "M404 138H322L108 374H190z";
/**
 * Four points, 52 units long, around 428 88. It lies outside the transform of `letter`, so moving
 * the Z leaves it in place.
 */
const star = "M428 36C433 70 446 83 480 88C446 93 433 106 428 140C423 106 410 93 376 88C410 83 423 70 428 36z";

/** The mark on a 512-unit square. */
export const mark = (colours) => `
  <defs>
    <linearGradient id="moon" x1="120" y1="60" x2="330" y2="500" gradientUnits="userSpaceOnUse">
      <stop offset="0" stop-color="${colours.bright}"/>
      <stop offset=".5" stop-color="${colours.middle}"/>
      <stop offset="1" stop-color="${colours.deep}"/>
    </linearGradient>
    <linearGradient id="bar" x1="112" y1="0" x2="404" y2="0" gradientUnits="userSpaceOnUse">
      <stop offset="0" stop-color="${colours.light}"/>
      <stop offset=".45" stop-color="${colours.bright}"/>
      <stop offset="1" stop-color="${colours.deep}"/>
    </linearGradient>
    <linearGradient id="fold" x1="380" y1="140" x2="130" y2="372" gradientUnits="userSpaceOnUse">
      <stop offset="0" stop-color="${colours.light}"/>
      <stop offset=".5" stop-color="${colours.bright}"/>
      <stop offset="1" stop-color="${colours.middle}"/>
    </linearGradient>
    <mask id="clear" x="0" y="0" width="512" height="512" maskUnits="userSpaceOnUse">
      <rect width="512" height="512" fill="#fff"/>
      <g stroke="#000" stroke-width="26" stroke-linejoin="round">${letter()}</g>
    </mask>
    <filter id="halo" x="-40" y="-40" width="592" height="592" filterUnits="userSpaceOnUse">
      <feGaussianBlur stdDeviation="16"/>
    </filter>
  </defs>
  <g fill="${colours.glow}" opacity=".45" filter="url(#halo)">${[moon(), letter()].join("")}</g>
  <g fill="url(#moon)" mask="url(#clear)">${moon()}</g>
  ${letter("url(#bar)", "url(#fold)")}
  <path d="${star}" fill="${colours.light}"/>`;

/**
 * A wide arc of radius 234 and a return arc of radius 206 between the same two ends leave the
 * crescent. It has no fill of its own, so the glow and the moon can colour it through their
 * groups.
 */
const moon = () => `<path d="M330 33A234 234 0 1 0 484 300A206 206 0 1 1 330 33z"/>`;

/**
 * With the default "inherit", the letter takes the glow's colour, or black in the mask that cuts a
 * gap into the moon. The gradients turn with the lower bar, so its light end is on the right.
 */
const letter = (barFill = "inherit", foldFill = "inherit") => `
  <g transform="translate(284 236) scale(.9) translate(-256 -256)">
    <path d="${bar}" fill="${barFill}"/>
    <path d="${bar}" fill="${barFill}" transform="rotate(180 256 256)"/>
    <path d="${fold}" fill="${foldFill}"/>
  </g>`;
