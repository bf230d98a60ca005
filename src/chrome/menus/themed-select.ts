import "./themed-select.css";
import { closestTo } from "../../kit/closest-to";
import { draw, elementOf, html } from "../../kit/html";
import { optionText } from "./option-text";

/** At most one list of the page is open. */
let opened: { wrapper: Element; close(): void } | null = null;

/** Closes the open list, unless the element stands inside it. */
export function closeListFrom(element: unknown): void {
  if (!(element instanceof Node && opened?.wrapper.contains(element))) opened?.close();
}

/**
 * Lays the app's own list over a select element, which stays in the page as the holder of the value: forms and page
 * scripts read it, and hear its `change`, as if the member had used it. A page that changes the value or the options
 * itself says so with `rerozora:sync` on the select.
 */
export function dressSelect(select: HTMLSelectElement, number: number): void {
  const hadFocus = document.activeElement === select;
  const wrapper = elementOf(html`<span class="themed-select"><button type="button" class="select-trigger"
      role="combobox" aria-haspopup="listbox" aria-expanded="false" aria-controls="themed-options-${number}" aria-label="${nameOf(select)}"></button>
    <span class="select-options" role="listbox" id="themed-options-${number}" hidden></span></span>`);
  const [trigger, list] = wrapper.children as unknown as [HTMLButtonElement, HTMLElement];
  select.replaceWith(wrapper);
  wrapper.prepend(select);
  select.dataset.dropdownReady = "true";
  select.classList.add("custom-select-source");
  select.tabIndex = -1;
  // The trigger speaks for it: its name is the select's, its text the value.
  select.setAttribute("aria-hidden", "true");

  const synchronise = () => {
    for (const option of select.options) clean(option);
    trigger.disabled = select.disabled;
    trigger.textContent = select.selectedOptions[0]?.text || "Choose";
    draw(list, html`${Array.from(select.options, drawnOption)}`);
  };
  const close = () => {
    if (opened?.wrapper === wrapper) opened = null;
    list.hidden = true;
    trigger.setAttribute("aria-expanded", "false");
  };
  const closeToTrigger = () => {
    close();
    trigger.focus();
  };
  const press = () => {
    const opens = list.hidden;
    document.dispatchEvent(new CustomEvent("rerozora:dropdown-open", { detail: wrapper }));
    synchronise();
    if (!opens || trigger.disabled) return close();
    opened = { wrapper, close };
    list.hidden = false;
    trigger.setAttribute("aria-expanded", "true");
    wrapper.classList.toggle("opens-upwards", opensUpwards(trigger, list));
    list.querySelector<HTMLElement>('[aria-selected="true"]')?.focus();
  };
  const choose = (at: number) => {
    select.selectedIndex = at;
    select.dispatchEvent(new Event("change", { bubbles: true }));
    closeToTrigger();
  };

  trigger.addEventListener("click", press);
  trigger.addEventListener("focus", () => {
    if (list.hidden) synchronise();
  });
  list.addEventListener("click", (event) => {
    const option = closestTo(event, "button");
    if (option) choose(Array.from(list.children).indexOf(option));
  });
  select.addEventListener("change", synchronise);
  select.addEventListener("rerozora:sync", synchronise);
  // The select's label gives it the focus; a message of the browser about its value needs it to stay there.
  select.addEventListener("focus", () => {
    if (select.validity.valid) trigger.focus();
  });
  wrapper.addEventListener("keydown", (event) => {
    if (event.key === "Escape" && !list.hidden) {
      // Else it would close the dialog around the list too.
      event.preventDefault();
      event.stopPropagation();
      closeToTrigger();
    } else if (event.key === "ArrowDown" || event.key === "ArrowUp") {
      event.preventDefault();
      if (list.hidden) press();
      else step(list, event.key === "ArrowDown" ? 1 : -1);
    } else if (!list.hidden) findByLetter(list, event);
  });
  wrapper.addEventListener("focusout", () =>
    setTimeout(() => {
      if (!wrapper.contains(document.activeElement)) close();
    }),
  );

  synchronise();
  if (hadFocus) trigger.focus();
}

function nameOf(select: HTMLSelectElement): string {
  const labels = Array.from(select.labels, (label) => labelText(label, select));
  return select.getAttribute("aria-label") || labels.join(" ").trim() || "Choose option";
}

/** A label around the select holds the options' texts too. */
function labelText(label: HTMLLabelElement, select: HTMLSelectElement): string {
  const text = label.textContent ?? "";
  return (label.contains(select) ? text.replace(select.textContent ?? "", "") : text).replace(/\s+/g, " ").trim();
}

/** An option without a value of its own means its text, so that text stays its value. */
function clean(option: HTMLOptionElement): void {
  const text = optionText(option.text);
  if (text === option.text) return;
  option.setAttribute("value", option.value);
  option.text = text;
}

/** Arrows move among the options; Tab leaves the list, which closes behind it. */
const drawnOption = (option: HTMLOptionElement) =>
  html`<button type="button" role="option" tabindex="-1" aria-selected="${String(option.selected)}" ${isDisabled(option) && "disabled"}>${option.text}</button>`;

const isDisabled = (option: HTMLOptionElement): boolean =>
  option.disabled || (option.parentElement instanceof HTMLOptGroupElement && option.parentElement.disabled);

const enabledOptions = (list: HTMLElement) => Array.from(list.querySelectorAll<HTMLElement>("button:enabled"));

function step(list: HTMLElement, by: 1 | -1): void {
  const options = enabledOptions(list);
  const at = options.findIndex((option) => option.matches(":focus"));
  const next = at < 0 && by < 0 ? options.length - 1 : (at + by + options.length) % options.length;
  options[next]?.focus();
}

/** A letter goes to the next option that begins with it, as in the browser's own lists. */
function findByLetter(list: HTMLElement, event: KeyboardEvent): void {
  if (event.key.length !== 1 || event.key === " " || event.ctrlKey || event.metaKey || event.altKey) return;
  const options = enabledOptions(list);
  const at = options.findIndex((option) => option.matches(":focus"));
  const letter = event.key.toLocaleLowerCase();
  [...options.slice(at + 1), ...options.slice(0, at + 1)]
    .find((option) => option.textContent?.toLocaleLowerCase().startsWith(letter))
    ?.focus();
}

/** Where the window ends below the trigger and there is more room above it. */
function opensUpwards(trigger: HTMLElement, list: HTMLElement): boolean {
  const { top, bottom } = trigger.getBoundingClientRect();
  const roomBelow = window.innerHeight - bottom;
  return roomBelow < list.offsetHeight + 12 && top > roomBelow;
}
