import "./chips.css";
import { closestTo } from "../../kit/closest-to";
import { html, type Markup } from "../../kit/html";
import { badgeMarkup } from "./controls";
import { showFailure } from "./press";

export type Chip = readonly [key: string, label: string, badge?: string | number | null];

/** A row of choices, one of them active. `onChip` tells which one is picked. */
export const chips = (items: readonly Chip[], active: string, label = "Show"): Markup =>
  html`<div class="social-chips" role="tablist" aria-label="${label}">
    ${items.map(
      ([key, text, badge]) =>
        html`<button type="button" class="chip" role="tab" data-chip="${key}" aria-selected="${String(key === active)}">
          ${text}
          ${badgeMarkup(String(badge ?? ""))}
        </button>`,
    )}
  </div>`;

/**
 * To be called once for a place, even if its chips are drawn again. The picked chip is marked before `pick` is called.
 * `pick` may be called again while the last call is still loading; the latest call counts.
 */
export function onChip(place: HTMLElement, pick: (key: string) => unknown): void {
  place.addEventListener("click", async (event) => {
    const chip = closestTo(event, "[data-chip]");
    if (!chip) return;
    for (const each of chip.parentElement?.children ?? []) each.ariaSelected = String(each === chip);
    try {
      await pick(chip.dataset.chip ?? "");
    } catch (failure) {
      showFailure(failure);
    }
  });
}
