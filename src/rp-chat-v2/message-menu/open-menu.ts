/**
 * The three ways to a message's menu: a long press, the right mouse button and a key. A long press on a touch screen
 * ends with a click and often with a context menu of its own; both belong to the press that has opened the menu.
 */
const HELD_FOR = 550;
const STILL_WITHIN = 10;
const FORGOTTEN_AFTER = 800;
const CONTROLS = "button, a, input, textarea, select";

export function listenForMenu(root: HTMLElement, open: (messageId: string) => void, signal: AbortSignal): void {
  let press: { x: number; y: number; pointer: number; timer: ReturnType<typeof setTimeout> } | null = null;
  let held: HTMLElement | null = null;

  const cancel = () => {
    clearTimeout(press?.timer);
    press = null;
  };
  const openFor = (bubble: HTMLElement) => {
    cancel();
    open(bubble.dataset.mid ?? "");
  };

  const on = <Name extends keyof HTMLElementEventMap>(
    name: Name,
    run: (event: HTMLElementEventMap[Name]) => void,
    capture = false,
  ) => root.addEventListener(name, run, { capture, signal });

  on("pointerdown", ({ isPrimary, button, target, clientX: x, clientY: y, pointerId: pointer }) => {
    cancel();
    held = null;
    const bubble = messageAt(target);
    if (!isPrimary || button !== 0 || !bubble || (target instanceof Element && target.closest(CONTROLS))) return;
    const timer = setTimeout(() => {
      if (!bubble.isConnected) return cancel();
      held = bubble;
      openFor(bubble);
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
      if (!held || !(event.target instanceof Node && held.contains(event.target))) return;
      held = null;
      event.preventDefault();
      event.stopImmediatePropagation();
    },
    true,
  );
  on("contextmenu", (event) => {
    const bubble = messageAt(event.target);
    if (!bubble) return;
    event.preventDefault();
    if (bubble !== held) openFor(bubble);
  });
  on("keydown", (event) => {
    const isMenuKey = event.key === "ContextMenu" || (event.key === "F10" && event.shiftKey);
    const bubble = isMenuKey && event.target === messageAt(event.target) ? messageAt(event.target) : null;
    if (!bubble) return;
    event.preventDefault();
    openFor(bubble);
  });
}

/** Only what is saved has a menu; a reply still being written has no id. */
const messageAt = (target: EventTarget | null): HTMLElement | null =>
  target instanceof Element ? target.closest<HTMLElement>('[data-mid]:not([data-mid=""])') : null;
