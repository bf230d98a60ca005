/** What can be held. A `Thing` is an element, or an id if the element may be redrawn during the press. */
export interface Holdable<Thing> {
  /** Returns what a press on this element holds, or null if it can't be held. */
  at(pressed: Element): Thing | null;
  isThere(thing: Thing): boolean;
  open(thing: Thing): void;
}

export interface Hold<Thing> {
  /** What the last long press has opened. It is forgotten shortly after the finger is lifted. */
  opened(): Thing | null;
  /** Call this when the menu has opened in another way, such as by a right click. */
  cancel(): void;
}

const HOLD_TIME = 550;
const MAX_MOVE = 10;
const FORGET_AFTER = 800;

/** Opens something at a long press. Lifting the finger then clicks on whatever has opened, so that click is dropped. */
export function pressAndHold<Thing>(
  root: HTMLElement | Document,
  { at, isThere, open }: Holdable<Thing>,
  signal?: AbortSignal,
): Hold<Thing> {
  let press: { x: number; y: number; pointer: number; timer: ReturnType<typeof setTimeout> } | null = null;
  let opened: Thing | null = null;
  let forgetting: ReturnType<typeof setTimeout> | undefined;

  const cancel = () => {
    clearTimeout(press?.timer);
    press = null;
  };
  const forget = () => {
    clearTimeout(forgetting);
    opened = null;
  };

  const on = <Name extends keyof DocumentEventMap & keyof HTMLElementEventMap>(
    name: Name,
    run: (event: HTMLElementEventMap[Name]) => void,
    capture = true,
  ) => root.addEventListener(name, run as EventListener, { capture, signal });

  on(
    "pointerdown",
    ({ isPrimary, button, target, clientX: x, clientY: y, pointerId: pointer }) => {
      cancel();
      forget();
      const thing = isPrimary && button === 0 && target instanceof Element ? at(target) : null;
      if (thing === null) return;
      const timer = setTimeout(() => {
        press = null;
        if (!isThere(thing)) return;
        open(thing);
        opened = thing;
      }, HOLD_TIME);
      press = { x, y, pointer, timer };
    },
    false,
  );
  on("pointermove", ({ pointerId, clientX, clientY }) => {
    if (!press) return;
    const isFar = Math.hypot(clientX - press.x, clientY - press.y) > MAX_MOVE;
    if (pointerId !== press.pointer || isFar) cancel();
  });
  const released = () => {
    cancel();
    clearTimeout(forgetting);
    forgetting = setTimeout(forget, FORGET_AFTER);
  };
  on("pointerup", released);
  on("pointercancel", released);
  on("scroll", cancel);
  window.addEventListener("blur", cancel, { signal });
  document.addEventListener("visibilitychange", cancel, { signal });
  signal?.addEventListener("abort", cancel);

  on("click", (event) => {
    if (opened === null) return;
    forget();
    event.preventDefault();
    event.stopImmediatePropagation();
  });
  return { opened: () => opened, cancel };
}

/** The keys that open what a right click opens. */
export const isMenuKey = ({ key, shiftKey }: KeyboardEvent): boolean =>
  key === "ContextMenu" || (key === "F10" && shiftKey);
