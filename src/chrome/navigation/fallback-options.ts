import { pageAddress, type Query } from "../../kit/address";
import { closeMark } from "../../kit/control-art";
import { elementOf, html } from "../../kit/html";

/**
 * Gives every page a button that opens a plain list of links to the app's main pages. If the page has no such button,
 * one is added to its heading. On pages with the options dropdown, these buttons open that instead.
 */
export function fallbackOptions(): void {
  const triggers = document.querySelectorAll<HTMLElement>(
    '[data-action="menu"], #rp-options, #detail-menu, #fav-options',
  );
  for (const trigger of triggers) bind(trigger);
  if (triggers.length > 0) return;
  const heading = document.querySelector(".creator-header, .edit-header, .personas-app .heading, .heading");
  heading?.append(bind(elementOf(html`<button type="button" class="app-options-trigger">⋯</button>`)));
}

function bind(trigger: HTMLElement): HTMLElement {
  trigger.setAttribute("aria-label", "Open options");
  trigger.setAttribute("aria-haspopup", "dialog");
  trigger.onclick = openOptions;
  return trigger;
}

const PLACES: readonly (readonly [label: string, page: string, query?: Query])[] = [
  ["Log In / Sign Up", "auth"],
  ["Support", "support"],
  ["Settings", "settings"],
  ["Notifications", "notifications"],
  ["Social", "social"],
  ["Messages", "social", { view: "messages" }],
  ["Favorites", "favorites-page"],
  ["Personas", "personas"],
  ["My RPs", "rps"],
  ["My Drafts", "drafts"],
  ["Profile", "profile"],
];

function openOptions(): void {
  const known = document.querySelector<HTMLDialogElement>("#app-options-dialog");
  const dialog =
    known ??
    elementOf<HTMLDialogElement>(html`<dialog id="app-options-dialog" class="app-dialog" aria-label="Options">
      <form method="dialog">
        <button class="close icon-button dialog-close" aria-label="Close options">${closeMark()}</button>
        <h2>Options</h2>
        ${PLACES.map(
          ([label, page, query]) => html`<a class="app-option-link" href="${pageAddress(page, query)}">${label}</a>`,
        )}
      </form>
    </dialog>`);
  if (!known) document.body.append(dialog);
  dialog.showModal();
}
