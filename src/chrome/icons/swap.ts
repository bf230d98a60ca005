import { image } from "./registry";

/** Puts an icon into an element, in place of a drawing there. A second call does nothing, even if the icon is gone. */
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

/** The ring around the continuity badge is an ornament, not an icon. */
const DRAWING = "svg:not(.vesk-badge-orbit), img";
