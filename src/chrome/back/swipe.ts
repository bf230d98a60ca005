export interface Point {
  clientX: number;
  clientY: number;
}

/** How far from the left edge a swipe may begin. */
export const EDGE = 24;

/** Whether a swipe to the right is long and level enough to mean Back. */
export const isSwipeBack = (start: Point, end: Point): boolean =>
  end.clientX - start.clientX >= 90 && Math.abs(end.clientY - start.clientY) <= 60;
