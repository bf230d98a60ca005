import { closestTo } from "../../kit/closest-to";
import { attributes, html, type Markup } from "../../kit/html";
import { motionIsReduced } from "../../kit/motion";

/** A link to another part of a long step. `target` is the id of a card's heading. */
export interface JumpLink {
  label: string;
  /** A sign before the label, which screen readers skip. */
  sign?: string;
  target: string;
}

export const jumpLinks = (links: readonly JumpLink[]): Markup => html`
  <nav class="step-jump" aria-label="Jump between the editor sections">
    ${links.map(
      ({ label, sign, target }, at) =>
        html`<a href="#${target}" ${attributes({ "data-jump": target, "aria-current": at === 0 ? "true" : null })}>
          ${sign && html`<span aria-hidden="true">${sign}</span>`}
          ${label}
        </a>`,
    )}
  </nav>
`;

/** Scrolls without changing the address, since its `#` part may hold the creator's current step. */
export function jump(event: MouseEvent): void {
  const link = closestTo(event, "[data-jump]");
  const heading = link && document.getElementById(link.dataset.jump ?? "");
  if (!heading) return;
  event.preventDefault();
  for (const each of link.parentElement?.querySelectorAll("[data-jump]") ?? []) {
    each.ariaCurrent = each === link ? "true" : null;
  }
  heading.scrollIntoView({ behavior: motionIsReduced() ? "auto" : "smooth", block: "start" });
  heading.tabIndex = -1;
  heading.focus({ preventScroll: true });
}
