/**
 * The three ways to the menu of a message, or of whatever else carries its id in `attribute`: a long press, the right mouse
 * button and a key. A long press on a touch screen ends with a click and often with a context menu of its own; both
 * belong to the press that has opened the menu. What is pressed is known by its id, since it may be drawn anew under the
 * finger.
 */
const HELD_FOR = 550;
const STILL_WITHIN = 10;
const FORGOTTEN_AFTER = 800;
const CONTROLS = "button, a, input, textarea, select";

export function listenForMenu(
  root: HTMLElement,
  open: (id: string) => void,
  signal: AbortSignal,
  attribute = "data-mid",
): void {
  /** Only what is saved has a menu; a reply still being written has no id. */
  const saved = `[${attribute}]:not([${attribute}=""])`;
  const idAt = (target: EventTarget | null): string | null | undefined =>
    target instanceof Element ? target.closest(saved)?.getAttribute(attribute) : undefined;

  /** Controls of its own; it may be one itself. */
  const isOnControl = (target: EventTarget | null): boolean =>
    target instanceof Element && target.closest(CONTROLS)?.matches(saved) === false;

  let press: { x: number; y: number; pointer: number; timer: ReturnType<typeof setTimeout> } | null = null;
  /** The message whose menu the finger that is still down has opened. */
  let held: string | null = null;
  /** The press began on words that were selected before. Some systems select the word under a right click themselves. */
  let isOnSelection = false;

  const cancel = () => {
    clearTimeout(press?.timer);
    press = null;
  };
  const openFor = (id: string) => {
    cancel();
    open(id);
  };

  const on = <Name extends keyof HTMLElementEventMap>(
    name: Name,
    run: (event: HTMLElementEventMap[Name]) => void,
    capture = false,
  ) => root.addEventListener(name, run, { capture, signal });

  on("pointerdown", ({ isPrimary, button, target, clientX: x, clientY: y, pointerId: pointer }) => {
    cancel();
    held = null;
    isOnSelection = isSelected(target);
    const id = idAt(target);
    if (!isPrimary || button !== 0 || !id || isOnControl(target)) return;
    const timer = setTimeout(() => {
      if (!root.querySelector(`[${attribute}="${CSS.escape(id)}"]`)) return cancel();
      held = id;
      openFor(id);
    }, HELD_FOR);
    press = { x, y, pointer, timer };
  });
  on(
    "pointermove",
    ({ pointerId, clientX, clientY }) => {
      if (!press) return;
      const isFar = Math.hypot(clientX - press.x, clientY - press.y) > STILL_WITHIN;
      if (pointerId !== press.pointer || isFar) cancel();
    },
    true,
  );
  const released = () => {
    cancel();
    const mine = held;
    if (!mine) return;
    setTimeout(() => {
      if (held === mine) held = null;
    }, FORGOTTEN_AFTER);
  };
  on("pointerup", released, true);
  on("pointercancel", released, true);
  on("scroll", cancel, true);
  window.addEventListener("blur", cancel, { signal });
  document.addEventListener("visibilitychange", cancel, { signal });
  signal.addEventListener("abort", cancel);

  on(
    "click",
    (event) => {
      // The finger that opened the menu lifts over one of its rows.
      if (!held) return;
      held = null;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );
  on("contextmenu", (event) => {
    const id = idAt(event.target);
    if (!id || (isOnSelection && !held)) return;
    event.preventDefault();
    if (id !== held) openFor(id);
  });
  on("keydown", (event) => {
    const isMenuKey = event.key === "ContextMenu" || (event.key === "F10" && event.shiftKey);
    const isOnMessage = event.target instanceof Element && event.target.matches(saved);
    const id = isMenuKey && isOnMessage && idAt(event.target);
    if (!id) return;
    event.preventDefault();
    openFor(id);
  });
}

function isSelected(target: EventTarget | null): boolean {
  const selection = getSelection();
  return selection !== null && !selection.isCollapsed && target instanceof Node && selection.containsNode(target, true);
}
