import "./themed-select.css";
import { closestTo } from "../../kit/closest-to";
import { attributes, elementOf, html } from "../../kit/html";
import { redraw } from "../../kit/redraw";
import { keepBeside } from "./keep-beside";
import { listenToKeys } from "./list-keys";
import { cleanOption, drawnOptions, nameOf } from "./options-of";

/** With more options than this a finger would scroll for long: the list gets a search field on a touch screen. */
const LONG = 24;

/**
 * Lays the app's own list over a select element, which stays in the page as the holder of the value: forms and page
 * scripts read it, and hear its `change`, as if the member had used it. A page that changes the value or the options
 * itself says so with `rerozora:sync` on the select.
 *
 * The open list lies above the whole page, so that no dialog cuts it off. The browser itself closes it at a press
 * elsewhere and at a phone's Back.
 */
export function dressSelect(select: HTMLSelectElement, number: number): void {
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
  // On the page only while it is used, so that nobody takes it for a field of the form around it.
  const search = elementOf<HTMLInputElement>(
    html`<input type="search" class="select-search" placeholder="Search" aria-label="Search ${name}"
      autocomplete="off">`,
  );
  select.replaceWith(wrapper);
  wrapper.prepend(select);
  select.dataset.dropdownReady = "true";
  select.classList.add("custom-select-source");
  select.tabIndex = -1;
  // The trigger speaks for it: its name is the select's, its text the value.
  select.setAttribute("aria-hidden", "true");

  const isOpen = () => sheet.matches(":popover-open");
  const showOptions = () => redraw(list, drawnOptions(select, search.value));
  const synchronise = () => {
    for (const option of select.options) cleanOption(option);
    trigger.disabled = select.disabled;
    const text = select.selectedOptions[0]?.text || "Choose";
    // A press gives the focus first. Safari knows of no click on words that were written anew in between.
    if (trigger.textContent !== text) trigger.textContent = text;
    if (isOpen()) showOptions();
  };
  let release = () => {};
  const open = () => {
    document.dispatchEvent(new CustomEvent("rerozora:dropdown-open", { detail: wrapper }));
    synchronise();
    if (trigger.disabled) return;
    const isTall = select.length > LONG && matchMedia("(pointer: coarse)").matches;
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
    // As the browser's own list does.
    for (const event of ["input", "change"]) select.dispatchEvent(new Event(event, { bubbles: true }));
  };

  trigger.addEventListener("click", (event) => {
    // Named as the list's own button, it isn't "elsewhere"; but the options must be there before the list shows.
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
  for (const happening of ["input", "change"]) {
    search.addEventListener(happening, (event) => {
      // What is searched for is no answer in the form around it.
      event.stopPropagation();
      showOptions();
    });
  }
  select.addEventListener("change", synchronise);
  select.addEventListener("rerozora:sync", synchronise);
  // The select's label gives it the focus; a message of the browser about its value needs it to stay there.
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
