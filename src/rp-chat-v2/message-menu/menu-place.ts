import type { Box, Size } from "../../kit/place-menu";

export interface Place {
  width: number;
  left: number;
  top: number;
}

const EDGE = 12;
const BELOW = 22;
const MAX_WIDTH = 330;
/** The menu begins a little above its message, so that the message itself stays in sight. */
const RISE = 36;

/** Where the menu of a message opens: in line with the message's right edge, and completely inside the window. */
export function menuPlace(message: Box | null, menuHeight: number, view: Size): Place {
  const width = Math.min(MAX_WIDTH, view.width - 2 * EDGE);
  const rightmost = view.width - width - EDGE;
  const lowest = view.height - menuHeight - BELOW;
  return {
    width,
    left: message ? Math.max(EDGE, Math.min(message.right - width, rightmost)) : rightmost,
    top: message ? Math.max(EDGE, Math.min(message.top - RISE, lowest)) : view.height / 2,
  };
}
