/*
 * Checks where menus and lists open, with plain boxes and window sizes instead of drawn elements.
 */
import { expect, test } from "vitest";
import { placeBelow, placeList, placeTallMenu } from "./place-menu";

const control = (left: number, bottom: number) => ({ left, right: left + 40, top: bottom - 40, bottom });
const phone = { width: 400, height: 600 };

// Small menus stay 8 from the window's edges: 400 - 160 - 8 gives a left of 232, and 600 - 104 - 8
// a top of 488.
test.each([
  ["under its control", control(100, 200), { left: 100, top: 206 }],
  ["within the right edge", control(380, 200), { left: 232, top: 206 }],
  ["within the bottom", control(100, 590), { left: 100, top: 488 }],
  ["within the left and top edge", control(-50, -30), { left: 8, top: 8 }],
])("a small menu opens %s", (_, box, place) => {
  expect(placeBelow(box, { width: 160, height: 104 }, phone)).toEqual(place);
});

// `right` counts from the window's right edge: a control that ends at 340 gives 400 - 340 - 10 =
// 50.
test.each([
  ["a little outside its control", control(300, 100), null, { right: 50, top: 109 }],
  ["within the column", control(300, 100), { left: 50, right: 340, top: 0, bottom: 900 }, { right: 70, top: 109 }],
  ["with room to read near the bottom", control(300, 560), null, { right: 50, top: 420 }],
  ["below the window's top edge", control(390, -40), null, { right: 10, top: 12 }],
])("a tall menu opens %s", (_, box, column, place) => {
  expect(placeTallMenu(box, column, phone)).toEqual(place);
});

// Above its control, a list ends 6 over the top edge: 520 - 6 - 300 = 214. Below, it is cut 8
// short of the window's end: 600 - 8 - 256 = 336.
test.each([
  ["below its control", 100, 300, { top: 106, height: 300 }],
  ["below it, as far as the window goes", 250, 900, { top: 256, height: 336 }],
  ["above it, where more room is", 560, 300, { top: 214, height: 300 }],
  ["above it, for a short list near the bottom", 560, 90, { top: 424, height: 90 }],
])("a list opens %s", (_, bottom, length, place) => {
  expect(placeList(control(100, bottom), length, phone)).toEqual(place);
});

// The height is the window's 300 less 8 at both ends.
test("a list covers its control if neither side has enough room", () => {
  expect(placeList(control(100, 160), 900, { width: 600, height: 300 })).toEqual({ top: 8, height: 284 });
});
