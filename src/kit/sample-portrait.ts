import { assetAddress, cssAddress, cssPicture } from "./address";

/** The background that shows one of the nine sample portraits, which share one picture. Indexes wrap around. */
function portraitCell(index: number): { size: string; position: string } {
  const cell = ((Math.trunc(index) % 9) + 9) % 9;
  const across = ["19.4%", "50.2%", "80.8%"][cell % 3];
  const down = ["39.85%", "60.75%", "81.05%"][Math.floor(cell / 3)];
  return { size: "448% auto", position: `${across} ${down}` };
}

/**
 * The style of a box that shows a record's picture. Without a picture, a sample shows its portrait, and whatever a
 * member has created shows a moon.
 */
export function portraitStyle({ image, portrait }: { image?: unknown; portrait?: number | null }): string {
  const own = cssPicture(image);
  if (own !== "none") return `background: ${own} center / cover no-repeat`;
  if (portrait === undefined || portrait === null) {
    return "background: var(--moon) center / min(40%, 4rem) no-repeat var(--surface-lit)";
  }
  const { size, position } = portraitCell(portrait);
  const sheet = cssAddress(assetAddress("reference-clean-portraits.webp"));
  return `background: ${sheet} ${position} / ${size} no-repeat`;
}
