/*
 * Gives all options buttons of a page one shared modal menu with an overlay behind it. A press on
 * a button runs `open`, which shows the menu, fills it with fresh entries and places it by that
 * button. `active` is the button whose menu is open, or null while it is closed, and the listeners
 * for resizing, scrolling, keys and session changes do nothing when it is null. `close` hides the
 * menu and hands the focus back to that button.
 */
import "./options-dropdown.css";
import { onPageEvent } from "../../kit/events";
import { draw, elementOf, html } from "../../kit/html";
import { placeTallMenu, viewSize } from "../../kit/place-menu";
import { OPTIONS_TRIGGERS } from "../header/brand-header";
import { optionsMenu } from "./options-entries";

/** The options menu, with links to all parts of the app. It opens below the button that was pressed. */
export function optionsDropdown(): void {
  const triggers = document.querySelectorAll<HTMLElement>(OPTIONS_TRIGGERS);
  if (triggers.length === 0) return;
  const overlay = elementOf(html`<div class="options-overlay" hidden></div>`);
  const dropdown = elementOf(
    html`<aside class="options-dropdown" id="shared-options-dropdown" aria-label="App options" role="dialog"
      aria-modal="true" hidden></aside>`,
  );
  document.body.append(overlay, dropdown);
  let active: HTMLElement | null = null;

  // Updates the button in `active` too, so it has to run while `active` is still set.
  const show = (open: boolean) => {
    overlay.hidden = !open;
    dropdown.hidden = !open;
    active?.setAttribute("aria-expanded", String(open));
  };
  const place = () => {
    if (!active) return;
    const column = active.closest(".app")?.getBoundingClientRect() ?? null;
    const { right, top } = placeTallMenu(active.getBoundingClientRect(), column, viewSize());
    dropdown.style.insetInlineEnd = `${right}px`;
    dropdown.style.insetBlockStart = `${top}px`;
    // With a `top` of 60, the menu may be as tall as the window less 72 pixels, and so ends at
    // least 12 pixels above the lower edge. Longer contents need to scroll.
    dropdown.style.maxBlockSize = `calc(100dvh - ${top + 12}px)`;
  };
  const fill = () => {
    draw(dropdown, optionsMenu());
    // Drawing replaces the entries, including one that had the focus, so the first link is focused
    // again.
    dropdown.querySelector("a")?.focus({ preventScroll: true });
  };
  const open = (trigger: HTMLElement) => {
    // The menu may pass from one button to another without being closed in between.
    active?.setAttribute("aria-expanded", "false");
    active = trigger;
    // Comes before `fill`, because a link in a hidden element can't take the focus.
    show(true);
    fill();
    place();
  };
  const close = () => {
    show(false);
    active?.focus({ preventScroll: true });
    active = null;
  };

  for (const trigger of triggers) {
    trigger.setAttribute("aria-haspopup", "dialog");
    trigger.setAttribute("aria-expanded", "false");
    trigger.setAttribute("aria-controls", dropdown.id);
    trigger.setAttribute("aria-label", "Open options");
    trigger.onclick = (event) => {
      event.preventDefault();
      event.stopPropagation();
      if (trigger === active) close();
      else open(trigger);
    };
  }
  overlay.addEventListener("click", close);
  // The member may sign in or out in another tab.
  onPageEvent("rerozora:session", () => {
    if (active) fill();
  });
  window.addEventListener("resize", place);
  window.addEventListener("scroll", place, { passive: true });
  document.addEventListener("keydown", (event) => {
    if (!active) return;
    if (event.key === "Escape") {
      event.preventDefault();
      close();
    }
    if (event.key === "Tab") keepInside(dropdown, event);
  });
}

/** Keeps Tab inside the menu: after the last link comes the first. */
function keepInside(menu: Element, event: KeyboardEvent): void {
  const stops = Array.from(menu.querySelectorAll<HTMLElement>("a, button"));
  const [from, to] = event.shiftKey ? [stops.at(0), stops.at(-1)] : [stops.at(-1), stops.at(0)];
  // Between the first and the last stop, the browser moves the focus itself. At the edge, or if
  // the focus has left the menu, it is set here: Shift Tab on the first link goes to the last
  // stop.
  if (document.activeElement !== from && menu.contains(document.activeElement)) return;
  event.preventDefault();
  to?.focus();
}
