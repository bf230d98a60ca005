/*
 * Holds back a press on certain Edit controls, shows a small menu with two modes, and repeats the
 * press once a mode is chosen. A capturing click listener on the document sees the press before
 * the control does and either lets it pass or calls `ask`. `choose` stores the mode on `window`
 * and clicks the control again, with `replayed` set so that the same listener lets this click
 * through. `open` holds the one menu that can be shown and its control.
 */
import "./editing-mode.css";
import { elementOf, html } from "../../kit/html";
import { placeBelow, viewSize } from "../../kit/place-menu";

declare global {
  interface Window {
    /** How the member wants to edit. Set before an Edit control's own handler runs; unset means "simple". */
    RerozoraEditMode?: "simple" | "advanced";
  }
}

/**
 * The size that `placeBelow` reckons with, since the menu isn't in the page yet when its place is
 * worked out.
 */
const ROOM = { width: 160, height: 104 };

/**
 * Asks "Simple" or "Advanced" before a persona or a creation is edited: the press on its Edit control is held back and
 * repeated once the member has chosen.
 */
export function editingMode(): void {
  let open: { menu: HTMLElement; control: HTMLElement } | null = null;
  let replayed: HTMLElement | null = null;

  const close = () => {
    open?.menu.remove();
    open?.control.setAttribute("aria-expanded", "false");
    open = null;
  };
  const choose = (mode: "simple" | "advanced", control: HTMLElement) => {
    window.RerozoraEditMode = mode;
    close();
    // `click()` runs the listeners before it returns, so the mark covers just this one click, and
    // the next press asks again.
    replayed = control;
    control.click();
    replayed = null;
  };
  const ask = (control: HTMLElement) => {
    close();
    const menu = elementOf(html`<div class="edit-mode-dropdown" role="group" aria-label="Editing mode">
      <button type="button" data-mode="simple">Simple</button>
      <button type="button" data-mode="advanced">Advanced</button>
    </div>`);
    const { left, top } = placeBelow(control.getBoundingClientRect(), ROOM, viewSize());
    menu.style.left = `${left}px`;
    menu.style.top = `${top}px`;
    menu.addEventListener("click", ({ target }) => {
      const mode = target instanceof HTMLElement && target.dataset.mode;
      if (mode === "simple" || mode === "advanced") choose(mode, control);
    });
    // Behind a modal dialog, the menu couldn't be pressed.
    (control.closest("dialog[open]") ?? document.body).append(menu);
    control.setAttribute("aria-expanded", "true");
    open = { menu, control };
    menu.querySelector("button")?.focus({ preventScroll: true });
  };

  document.addEventListener(
    "click",
    (event) => {
      const target = event.target instanceof Element ? event.target : null;
      // Presses in the menu are left to the menu's own listener.
      if (open?.menu.contains(target)) return;
      const control = target?.closest<HTMLElement>("button, a") ?? null;
      if (!control || control === replayed || !asksForMode(control)) return close();
      event.preventDefault();
      // The event is still in its capture phase here, so the control's own click handlers don't
      // run.
      event.stopImmediatePropagation();
      if (open?.control === control) close();
      else ask(control);
    },
    { capture: true },
  );
  document.addEventListener("keydown", (event) => {
    if (event.key !== "Escape" || !open) return;
    event.preventDefault();
    const { control } = open;
    close();
    control.focus();
  });
  // Scroll events of inner elements don't bubble, but they can be captured.
  window.addEventListener("scroll", close, { capture: true, passive: true });
}

function asksForMode(control: HTMLElement): boolean {
  if (control.matches("#detail-edit, #edit-about")) return true;
  // An `aria-label` goes before the text. Inside the two containers, "EDIT CHARACTER" matches, but
  // "Edit profile" doesn't.
  const label = (control.getAttribute("aria-label") ?? control.textContent ?? "").trim();
  return (
    control.closest("#my-creations, .persona-option") !== null && /^edit( (persona|character|scenario))?$/i.test(label)
  );
}
