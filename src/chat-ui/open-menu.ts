import { isMenuKey, pressAndHold } from "../kit/press-and-hold";

const CONTROLS = "button, a, input, textarea, select";

/**
 * Opens the menu of a message, or of any element that has its id in `attribute`: by a long press, a right click or a
 * key. Touch screens often report a right click after a long press, which doesn't open the menu again. The message is
 * remembered by its id, since a redraw may replace its element during the press.
 */
export function listenForMenu(
  root: HTMLElement,
  open: (id: string) => void,
  signal: AbortSignal,
  attribute = "data-mid",
): void {
  /** Only saved messages have a menu. A reply that is still being written has an empty id. */
  const saved = `[${attribute}]:not([${attribute}=""])`;
  const idAt = (target: EventTarget | null): string | null =>
    (target instanceof Element && target.closest(saved)?.getAttribute(attribute)) || null;

  /** Whether the press was on a button or field inside the message. The message may itself be a button. */
  const isOnControl = (pressed: Element): boolean => pressed.closest(CONTROLS)?.matches(saved) === false;

  const hold = pressAndHold(
    root,
    {
      at: (pressed) => (isOnControl(pressed) ? null : idAt(pressed)),
      isThere: (id) => root.querySelector(`[${attribute}="${CSS.escape(id)}"]`) !== null,
      open,
    },
    signal,
  );
  const openFor = (id: string) => {
    hold.cancel();
    open(id);
  };

  /**
   * Whether the press began on text that was selected before: then the browser's own menu opens. Some systems select
   * the word under a right click, so this can't be asked later.
   */
  let isOnSelection = false;
  root.addEventListener(
    "pointerdown",
    ({ target }) => {
      isOnSelection = isSelected(target);
    },
    { signal },
  );
  root.addEventListener(
    "contextmenu",
    (event) => {
      const id = idAt(event.target);
      if (!id || (isOnSelection && hold.opened() === null)) return;
      event.preventDefault();
      if (id !== hold.opened()) openFor(id);
    },
    { signal },
  );
  root.addEventListener(
    "keydown",
    (event) => {
      const isOnMessage = event.target instanceof Element && event.target.matches(saved);
      const id = isMenuKey(event) && isOnMessage && idAt(event.target);
      if (!id) return;
      event.preventDefault();
      openFor(id);
    },
    { signal },
  );
}

function isSelected(target: EventTarget | null): boolean {
  const selection = getSelection();
  return selection !== null && !selection.isCollapsed && target instanceof Node && selection.containsNode(target, true);
}
