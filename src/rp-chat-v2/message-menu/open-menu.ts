/**
 * The three ways to a message's menu: a long press, the right mouse button and a key. A long press on a touch screen
 * ends with a click and often with a context menu of its own; both belong to the press that has opened the menu.
 * Messages are known by their id, since the story goes on under the finger and draws them anew.
 */
const HELD_FOR = 550;
const STILL_WITHIN = 10;
const FORGOTTEN_AFTER = 800;
const CONTROLS = "button, a, input, textarea, select";

export function listenForMenu(root: HTMLElement, open: (messageId: string) => void, signal: AbortSignal): void {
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
    const id = messageAt(target);
    if (!isPrimary || button !== 0 || !id || (target instanceof Element && target.closest(CONTROLS))) return;
    const timer = setTimeout(() => {
      if (!root.querySelector(`[data-mid="${CSS.escape(id)}"]`)) return cancel();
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
    const id = messageAt(event.target);
    if (!id || (isOnSelection && !held)) return;
    event.preventDefault();
    if (id !== held) openFor(id);
  });
  on("keydown", (event) => {
    const isMenuKey = event.key === "ContextMenu" || (event.key === "F10" && event.shiftKey);
    const isOnMessage = event.target instanceof Element && event.target.matches(SAVED);
    const id = isMenuKey && isOnMessage && messageAt(event.target);
    if (!id) return;
    event.preventDefault();
    openFor(id);
  });
}

function isSelected(target: EventTarget | null): boolean {
  const selection = getSelection();
  return selection !== null && !selection.isCollapsed && target instanceof Node && selection.containsNode(target, true);
}

/** Only what is saved has a menu; a reply still being written has no id. */
const SAVED = '[data-mid]:not([data-mid=""])';

const messageAt = (target: EventTarget | null): string | undefined =>
  target instanceof Element ? target.closest<HTMLElement>(SAVED)?.dataset.mid : undefined;
