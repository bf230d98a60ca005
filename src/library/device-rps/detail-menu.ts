/*
 * Builds the menu once, hidden, and ties it to the options button that the page already has.
 * `show` changes the visibility and aria-expanded together, so they stay in step. The entries are
 * links or carry data-story, which detailPage handles when the click reaches the document.
 */
import { icon } from "../../chrome/icons/registry";
import { pageAddress } from "../../kit/address";
import { closestTo } from "../../kit/closest-to";
import { elementOf, html } from "../../kit/html";
import "./detail-menu.css";

/** The story's own menu, which this page has instead of the app's menu. */
export function detailMenu(): void {
  const control = document.getElementById("rp-detail-options");
  if (!control || control.hidden) return;
  const menu = elementOf(html`<div class="story-menu" role="menu" aria-label="Roleplay options" hidden>
    <button type="button" role="menuitem" data-story="chats">${icon("imported_rp_history")}Saved Chats</button>
    <a role="menuitem" href="${pageAddress("rps")}">${icon("my_rps")}Manage in My RPs</a>
    <a role="menuitem" href="${pageAddress("personas")}">${icon("my_persona_playing_as")}Personas</a></div>`);
  document.body.append(menu);
  const entries = Array.from(menu.children) as HTMLElement[];

  const show = (isOpen: boolean) => {
    menu.hidden = !isOpen;
    control.ariaExpanded = String(isOpen);
  };
  const open = () => {
    // The menu must be visible first: hidden, it has no height to measure and can't take the
    // focus.
    show(true);
    const { right, bottom } = control.getBoundingClientRect();
    menu.style.insetInlineEnd = `${Math.max(12, document.documentElement.clientWidth - right)}px`;
    menu.style.insetBlockStart = `${Math.min(bottom + 8, window.innerHeight - menu.offsetHeight - 12)}px`;
    // Scrolling to the entry would close the menu through the scroll listener below.
    entries[0]?.focus({ preventScroll: true });
  };

  control.ariaLabel = "Roleplay options";
  control.ariaHasPopup = "menu";
  control.removeAttribute("aria-controls");
  show(false);
  // Replaces the handler that the app's menu has set.
  control.onclick = (event) => {
    // Otherwise the click would reach the document listener below, which would close the menu just
    // opened.
    event.stopPropagation();
    if (menu.hidden) open();
    else show(false);
  };
  menu.addEventListener("keydown", (event) => {
    const at = entries.indexOf(document.activeElement as HTMLElement);
    const next = { ArrowDown: at + 1, ArrowUp: at - 1, Home: 0, End: -1 }[event.key];
    if (next !== undefined) {
      event.preventDefault();
      // With three entries, down from the last is 3 % 3 = 0, the first; up from the first is -1,
      // which `at` counts from the end.
      entries.at(next % entries.length)?.focus();
    } else if (event.key === "Escape") {
      show(false);
      control.focus();
    } else if (event.key === "Tab") show(false);
  });
  // The menu is closed before the chosen entry does its work.
  menu.addEventListener("click", () => show(false), { capture: true });
  document.addEventListener("click", (event) => {
    if (!closestTo(event, ".story-menu")) show(false);
  });
  const close = () => {
    if (!menu.hidden) show(false);
  };
  window.addEventListener("resize", close);
  // Captured, because scroll events of inner elements don't bubble.
  window.addEventListener("scroll", close, { capture: true, passive: true });
}
