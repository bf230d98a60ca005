/** What can be held: an element, or the id of one that may be drawn anew under the finger. */
export interface Holdable<Thing> {
  /** What a press there would hold; null where it means something else. */
  at(pressed: Element): Thing | null;
  isThere(thing: Thing): boolean;
  open(thing: Thing): void;
}

export interface Hold<Thing> {
  /** What the finger that is still down, or was just lifted, has opened. */
  opened(): Thing | null;
  /** Another way has led to the menu. */
  cancel(): void;
}

const HELD_FOR = 550;
const STILL_WITHIN = 10;
const FORGOTTEN_AFTER = 800;

/**
 * A long press that opens something. The finger lifts over what has opened: that click belongs to the press,
 * wherever it lands.
 */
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
      }, HELD_FOR);
      press = { x, y, pointer, timer };
    },
    false,
  );
  on("pointermove", ({ pointerId, clientX, clientY }) => {
    if (!press) return;
    const isFar = Math.hypot(clientX - press.x, clientY - press.y) > STILL_WITHIN;
    if (pointerId !== press.pointer || isFar) cancel();
  });
  const released = () => {
    cancel();
    clearTimeout(forgetting);
    forgetting = setTimeout(forget, FORGOTTEN_AFTER);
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
