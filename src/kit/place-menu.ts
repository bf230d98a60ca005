/** Works out where to put the menu of a control. All figures are pixels within the window, for `position: fixed`. */
export interface Box {
  left: number;
  right: number;
  top: number;
  bottom: number;
}
export interface Size {
  width: number;
  height: number;
}

/** Keeps a value between `least` and `most`. If `most` is the smaller one, `least` wins. */
const clamp = (value: number, least: number, most: number): number => Math.max(least, Math.min(value, most));

/** Puts a menu below its control and in line with its left edge, but always inside the window. */
export function placeBelow(control: Box, menu: Size, view: Size): { left: number; top: number } {
  const margin = 8;
  return {
    left: clamp(control.left, margin, view.width - menu.width - margin),
    top: clamp(control.bottom + 6, margin, view.height - menu.height - margin),
  };
}

/**
 * Puts a tall menu, which scrolls inside, below a control at the right side of a column. At least 180 pixels of it are
 * visible, however low on the screen the control is.
 */
export function placeTallMenu(control: Box, column: Box | null, view: Size): { right: number; top: number } {
  const edge = Math.min(control.right + 10, column ? column.right - 10 : Number.POSITIVE_INFINITY);
  return { right: Math.max(10, view.width - edge), top: clamp(control.bottom + 9, 12, view.height - 180) };
}

/** The least height that is worth opening on one side of the control, and the greatest height of any list. */
const MIN_HEIGHT = 240;
const MAX_HEIGHT = 400;

/**
 * Puts a list, which scrolls inside, below its control, or above it if there is more room. If neither side has enough
 * room, the list covers the control.
 */
export function placeList(control: Box, fullHeight: number, view: Size): { top: number; height: number } {
  const [gap, margin] = [6, 8];
  const wanted = Math.min(fullHeight, MAX_HEIGHT);
  const below = view.height - margin - gap - control.bottom;
  const above = control.top - gap - margin;
  const isBelow = below >= Math.min(wanted, MIN_HEIGHT) || below >= above;
  const room = isBelow ? below : above;
  const height = Math.min(wanted, room >= MIN_HEIGHT ? room : view.height - 2 * margin);
  const top = isBelow ? control.bottom + gap : control.top - gap - height;
  return { top: clamp(top, margin, view.height - margin - height), height };
}

export const viewSize = (): Size => ({ width: window.innerWidth, height: window.innerHeight });
