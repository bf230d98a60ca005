import "./chips.css";
import { closestTo } from "../../kit/closest-to";
import { html, type Markup } from "../../kit/html";
import { badgeMarkup } from "./controls";
import { tellFailure } from "./press";

export type Chip = readonly [key: string, label: string, badge?: string | number | null];

/** One of a few things to look at, in one row. `onChip` hears which. */
export const chips = (items: readonly Chip[], active: string, label = "Show"): Markup =>
  html`<div class="social-chips" role="tablist" aria-label="${label}">
    ${items.map(
      ([key, words, badge]) =>
        html`<button type="button" class="chip" role="tab" data-chip="${key}" aria-selected="${String(key === active)}">
          ${words}
          ${badgeMarkup(String(badge ?? ""))}
        </button>`,
    )}
  </div>`;

/**
 * Once for a place, however often its chips are drawn again. The chosen one is marked already when it is told, and told
 * also while an earlier choice of it still loads: the latest counts.
 */
export function onChip(place: HTMLElement, pick: (key: string) => unknown): void {
  place.addEventListener("click", async (event) => {
    const chip = closestTo(event, "[data-chip]");
    if (!chip) return;
    for (const each of chip.parentElement?.children ?? []) each.ariaSelected = String(each === chip);
    try {
      await pick(chip.dataset.chip ?? "");
    } catch (failure) {
      tellFailure(failure);
    }
  });
}
