import { isEnter } from "../../kit/enter-key";
import { choosableTexts } from "./select-options";
import { findLabel, NOTHING_TYPED, typeOn } from "./typed-word";

export interface KeyedList {
  select: HTMLSelectElement;
  search: HTMLInputElement;
  /** Contains a button for each option, with the option's index as `data-key`. */
  list: HTMLElement;
  isOpen(): boolean;
  open(): void;
  /** Closes the list and gives the focus back. */
  leave(): void;
  choose(at: number): void;
}

/** Keys work as in the browser's own lists: letters choose an option in a closed list, and focus it in an open one. */
export function listenToKeys(
  wrapper: HTMLElement,
  { select, search, list, isOpen, open, leave, choose }: KeyedList,
): void {
  let typed = NOTHING_TYPED;

  function type(event: KeyboardEvent): void {
    if (event.key.length !== 1 || event.ctrlKey || event.metaKey || event.altKey) return;
    const next = typeOn(typed, event.key, event.timeStamp);
    if (!next) return;
    event.preventDefault();
    typed = next;
    const focused = list.querySelector<HTMLElement>(":focus")?.dataset.key;
    const at = findLabel(choosableTexts(select), typed.word, Number(focused ?? select.selectedIndex));
    if (isOpen()) list.querySelector<HTMLElement>(`[data-key="${at}"]`)?.focus();
    else if (at >= 0 && at !== select.selectedIndex) choose(at);
  }

  let isTaken = false;
  wrapper.addEventListener("keydown", (event) => {
    const { key } = event;
    if (key === "Escape" && isOpen()) {
      // Otherwise Escape would also close the dialog around the list.
      event.stopPropagation();
      event.preventDefault();
      leave();
    } else if (key === "ArrowDown" || key === "ArrowUp") {
      event.preventDefault();
      if (isOpen()) step(list, key === "ArrowDown" ? 1 : -1);
      else open();
    } else if (event.target !== search) type(event);
    else if (isEnter(event)) {
      event.preventDefault();
      list.querySelector<HTMLElement>("button:enabled")?.click();
    }
    isTaken = event.defaultPrevented;
  });
  // A space within a typed word must not press the button, which some browsers do when the key is released.
  wrapper.addEventListener("keyup", (event) => {
    if (event.key === " " && isTaken) event.preventDefault();
  });
}

function step(list: HTMLElement, by: 1 | -1): void {
  const options = Array.from(list.querySelectorAll<HTMLElement>("button:enabled"));
  const at = options.findIndex((option) => option.matches(":focus"));
  const next = at < 0 && by < 0 ? options.length - 1 : (at + by + options.length) % options.length;
  options[next]?.focus();
}
