import "./themed-select.css";
import { closestTo } from "../../kit/closest-to";
import { attributes, elementOf, html } from "../../kit/html";
import { redraw } from "../../kit/redraw";
import { keepBeside } from "./keep-beside";
import { listenToKeys } from "./list-keys";
import { cleanOption, nameOf, optionsMarkup } from "./select-options";

/** On a touch screen, a list with more options than this gets a search field. */
const SEARCH_FROM = 24;

/**
 * Shows the app's own list in place of a select element. The select stays in the page and holds the value: forms and
 * scripts read it and get its `change` event as usual. Code that changes the value or the options has to dispatch
 * `rerozora:sync` on the select (`kit/choose-option.ts`).
 *
 * The open list is a popover above the whole page, so that no dialog cuts it off. The browser closes it at a press
 * elsewhere and at a phone's Back.
 */
export function themeSelect(select: HTMLSelectElement, number: number): void {
  const hadFocus = document.activeElement === select;
  const [id, name] = [`themed-options-${number}`, nameOf(select)];
  const wrapper = elementOf(html`<span class="themed-select">
    <button type="button" class="select-trigger" role="combobox" tabindex="0" aria-haspopup="listbox"
      aria-expanded="false" aria-controls="${id}" popovertarget="${id}-sheet" aria-label="${name}"
      ${attributes({ "aria-required": select.required && "true" })}></button>
    <span class="select-sheet" id="${id}-sheet" popover="auto">
      <span class="select-options" role="listbox" id="${id}" aria-label="${name}"></span>
    </span>
  </span>`);
  const [trigger, sheet] = wrapper.children as unknown as [HTMLButtonElement, HTMLElement];
  const [list] = sheet.children as unknown as [HTMLElement];
  // Added to the page only while it is used, so that the form around the list doesn't take it for one of its fields.
  const search = elementOf<HTMLInputElement>(
    html`<input type="search" class="select-search" placeholder="Search" aria-label="Search ${name}"
      autocomplete="off">`,
  );
  select.replaceWith(wrapper);
  wrapper.prepend(select);
  select.dataset.dropdownReady = "true";
  select.classList.add("custom-select-source");
  select.tabIndex = -1;
  // Screen readers use the trigger instead, which has the select's name, and its value as text.
  select.setAttribute("aria-hidden", "true");

  const isOpen = () => sheet.matches(":popover-open");
  const showOptions = () => redraw(list, optionsMarkup(select, search.value));
  const synchronise = () => {
    for (const option of select.options) cleanOption(option);
    trigger.disabled = select.disabled;
    const text = select.selectedOptions[0]?.text || "Choose";
    // A press focuses the trigger first, which runs this. If the text were replaced now, Safari would send no click.
    if (trigger.textContent !== text) trigger.textContent = text;
    if (isOpen()) showOptions();
  };
  let release = () => {};
  const open = () => {
    document.dispatchEvent(new CustomEvent("rerozora:dropdown-open", { detail: wrapper }));
    synchronise();
    if (trigger.disabled) return;
    const isTall = select.length > SEARCH_FROM && matchMedia("(pointer: coarse)").matches;
    search.value = "";
    if (isTall) sheet.prepend(search);
    showOptions();
    sheet.showPopover();
    release = keepBeside({ trigger, sheet, list, isTall });
    list.querySelector<HTMLElement>('[aria-selected="true"]')?.focus();
  };
  const close = () => {
    if (isOpen()) sheet.hidePopover();
  };
  const leave = () => {
    close();
    trigger.focus();
  };
  const choose = (at: number) => {
    select.selectedIndex = at;
    // The browser's own list sends both events, too.
    for (const event of ["input", "change"]) select.dispatchEvent(new Event(event, { bubbles: true }));
  };

  trigger.addEventListener("click", (event) => {
    // Because of its `popovertarget`, a press on the trigger doesn't count as one elsewhere. The list itself is opened
    // here, since its options have to be drawn first.
    event.preventDefault();
    if (isOpen()) close();
    else open();
  });
  trigger.addEventListener("focus", () => {
    if (!isOpen()) synchronise();
  });
  sheet.addEventListener("beforetoggle", ({ newState }) => {
    trigger.setAttribute("aria-expanded", String(newState === "open"));
    if (newState === "open") return;
    release();
    search.remove();
  });
  list.addEventListener("click", (event) => {
    const option = closestTo(event, "button");
    if (!option) return;
    choose(Number(option.dataset.key));
    leave();
  });
  for (const type of ["input", "change"]) {
    search.addEventListener(type, (event) => {
      // The form around the list must not take the search for a change of its own.
      event.stopPropagation();
      showOptions();
    });
  }
  select.addEventListener("change", synchronise);
  select.addEventListener("rerozora:sync", synchronise);
  // The select's label focuses the select, so the focus is passed on. If the browser shows a message about the select's
  // value, the focus has to stay.
  select.addEventListener("focus", () => {
    if (select.validity.valid) trigger.focus();
  });

  listenToKeys(wrapper, { select, search, list, isOpen, open, leave, choose });
  wrapper.addEventListener("focusout", () =>
    setTimeout(() => {
      if (!wrapper.contains(document.activeElement)) close();
    }),
  );

  synchronise();
  if (hadFocus) trigger.focus();
}
