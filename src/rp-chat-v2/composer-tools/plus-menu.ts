/*
 * Opens a small menu at the composer's plus button and closes it again. One menu exists at a time:
 * `close` holds the function that ends it, and pressing the button runs that function or opens a
 * new menu. Every way out goes through `end`, which also removes the listeners on the document and
 * window.
 */
import "./plus-menu.css";
import { icon } from "../../chat-ui/ui-components";
import { attributes, elementOf, html } from "../../kit/html";
import { findPublished } from "../../kit/publish";
import type { RpChatApp } from "../app/app-types";
import type { Action } from "../app/tool";
import type {} from "../phone/phone";

const COMMANDS = {
  title: "RP Commands",
  caption: "Hidden instructions for next reply",
  drawing: "spark",
  route: "commands-ui",
};
const SEARCH = {
  title: "Search the Web",
  caption: "Find real-world information for this RP",
  drawing: "search",
  route: "research",
};
/**
 * The empty `route` marks the row that opens the phone instead of a screen: it gets
 * `data-rp-phone-open` and no `data-route`.
 */
const PHONE = { title: "Phone", caption: "Messages within this RP", drawing: "texting_style", route: "" };

let close: (() => void) | null = null;

/** The plus button of the composer: opens or closes a menu with the story's quick tools. */
export const plusMenu: Action = (app, _args, trigger) => {
  if (close) close();
  else if (trigger) close = openMenu(app, trigger);
};

function openMenu({ root }: RpChatApp, trigger: HTMLElement): () => void {
  const lifetime = new AbortController();
  const phone = findPublished("RerozoraRPPhone");
  // Asked anew at each opening, so the phone's row appears only if a phone is published and can
  // show itself now.
  const rows = [COMMANDS, SEARCH, ...(phone?.canShow() ? [PHONE] : [])];
  const menu = elementOf(
    html`<section class="rp-plus-menu" aria-label="RP tools">
      ${rows.map(
        ({ title, caption, drawing, route }) =>
          html`<button type="button" class="rp-plus-row"
              ${attributes({ "data-route": route || undefined, "data-rp-phone-open": !route && "true" })}>
            <span class="rp-plus-icon">${icon(drawing)}</span>
            <span><strong>${title}</strong><small>${caption}</small></span>
            ${icon("arrow")}
          </button>`,
      )}
    </section>`,
  );

  // Resets `close` as well; otherwise the next press of the plus button would only end a menu that
  // is already gone.
  function end(): void {
    lifetime.abort();
    menu.remove();
    trigger.setAttribute("aria-expanded", "false");
    close = null;
  }
  const listen = { signal: lifetime.signal };
  menu.addEventListener("click", ({ target }) => {
    const row = target instanceof Element && target.closest<HTMLElement>(".rp-plus-row");
    if (!row) return;
    // The click also reaches the app, which opens the row's route.
    end();
    if (!row.dataset.rpPhoneOpen) return;
    // The phone returns the focus to this button when it closes.
    trigger.focus();
    phone?.open();
  });
  document.addEventListener(
    "click",
    ({ target }) => {
      // The trigger is left out because its own action closes the menu. If this ended it first,
      // that action would find `close` empty and open the menu again.
      if (target instanceof Node && !menu.contains(target) && !trigger.contains(target)) end();
    },
    { ...listen, capture: true },
  );
  document.addEventListener(
    "keydown",
    ({ key }) => {
      if (key !== "Escape") return;
      end();
      trigger.focus();
    },
    listen,
  );
  window.addEventListener("hashchange", end, listen);
  window.addEventListener("popstate", end, listen);

  // With a window 800 high and the trigger's top at 740, `bottom` is 72 and the height at most
  // 716, which leaves 12 pixels below and above the menu.
  const place = () => {
    const shell = (root.querySelector(".chat-shell") ?? root).getBoundingClientRect();
    const { left, top } = trigger.getBoundingClientRect();
    Object.assign(menu.style, {
      left: `${Math.max(10, left)}px`,
      inlineSize: `${Math.min(340, shell.width - 24)}px`,
      bottom: `${Math.max(12, window.innerHeight - top + 12)}px`,
      maxBlockSize: `${top - 24}px`,
    });
  };
  place();
  window.addEventListener("resize", place, listen);
  window.visualViewport?.addEventListener("resize", place, listen);
  root.append(menu);
  trigger.setAttribute("aria-expanded", "true");
  // Must come after `append`, since an element outside the document can't take the focus.
  menu.querySelector("button")?.focus();
  return end;
}
