/**
 * Where a menu stands that belongs to a control. Everything counts in pixels of the window, so it suits elements with
 * `position: fixed`.
 */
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

/** At most `most`; where the room is too small for both, `least` wins. */
const within = (value: number, least: number, most: number): number => Math.max(least, Math.min(value, most));

/** Below the control and in line with its left edge, but wholly in the window. `menu` is the room it needs. */
export function placeBelow(control: Box, menu: Size, view: Size): { left: number; top: number } {
  const margin = 8;
  return {
    left: within(control.left, margin, view.width - menu.width - margin),
    top: within(control.bottom + 6, margin, view.height - menu.height - margin),
  };
}

/**
 * Hanging from a control at the right side of a column, for a tall menu that scrolls inside: at least 180 pixels of it
 * show, however low the control stands.
 */
export function hangFrom(control: Box, column: Box | null, view: Size): { right: number; top: number } {
  const edge = Math.min(control.right + 10, column ? column.right - 10 : Number.POSITIVE_INFINITY);
  return { right: Math.max(10, view.width - edge), top: within(control.bottom + 9, 12, view.height - 180) };
}

/** As much of a list as is worth opening, and the most that is still looked over. */
const ENOUGH = 240;
const MOST = 400;

/**
 * A list that opens from a control and scrolls inside: below it, or above it where there is too little room. Where
 * neither side shows enough of it, it covers the control.
 */
export function placeList(control: Box, length: number, view: Size): { top: number; height: number } {
  const [gap, margin] = [6, 8];
  const wanted = Math.min(length, MOST);
  const below = view.height - margin - gap - control.bottom;
  const above = control.top - gap - margin;
  const isBelow = below >= Math.min(wanted, ENOUGH) || below >= above;
  const room = isBelow ? below : above;
  const height = Math.min(wanted, room >= ENOUGH ? room : view.height - 2 * margin);
  const top = isBelow ? control.bottom + gap : control.top - gap - height;
  return { top: within(top, margin, view.height - margin - height), height };
}

export const viewSize = (): Size => ({ width: window.innerWidth, height: window.innerHeight });
