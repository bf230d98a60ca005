import { image } from "./registry";

/**
 * Places a key's picture into a slot, in the place of the drawing that stood there, and does nothing the second time.
 * A slot that was dressed once and whose picture has since been moved or taken away stays as it is.
 */
export function swap(slot: Element | null | undefined, key: string | null | undefined): void {
  if (!slot || !key || slot.hasAttribute("data-batch3-icon")) return;
  const isPicture = slot.matches("svg, img");
  const current = isPicture ? slot : Array.from(slot.children).find((child) => child.matches(DRAWING));
  if (current?.getAttribute("data-sor-icon") === key) return;
  const picture = image(key);
  if (!picture) return;

  if (current) current.replaceWith(picture);
  else if (!slot.hasAttribute("data-sor-icon-slot")) slot.prepend(picture);
  else return;

  if (isPicture) return;
  if (slot.matches("span, div")) slot.classList.add("sor-icon-holder");
  slot.setAttribute("data-sor-icon-slot", key);
  for (const ornament of slot.querySelectorAll(":scope > .vesk-badge-orbit, :scope > .sor-border-edge")) {
    ornament.remove();
  }
}

/** The continuity badge's ornament is no icon. */
const DRAWING = "svg:not(.vesk-badge-orbit), img";
