import { isMenuKey, pressAndHold } from "../kit/press-and-hold";

const CONTROLS = "button, a, input, textarea, select";

/**
 * The three ways to the menu of a message, or of whatever else carries its id in `attribute`: a long press, the right
 * mouse button and a key. A long press on a touch screen often ends with a context menu of its own, which belongs to
 * the press that has opened the menu. What is pressed is known by its id, since it may be drawn anew under the finger.
 */
export function listenForMenu(
  root: HTMLElement,
  open: (id: string) => void,
  signal: AbortSignal,
  attribute = "data-mid",
): void {
  /** Only what is saved has a menu; a reply still being written has no id. */
  const saved = `[${attribute}]:not([${attribute}=""])`;
  const idAt = (target: EventTarget | null): string | null =>
    (target instanceof Element && target.closest(saved)?.getAttribute(attribute)) || null;

  /** Controls of its own; it may be one itself. */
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
   * The press began on words that were selected before. Some systems select the word under a right click themselves.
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
