/*
 * Checks the two calculations behind the message menu: how much a deletion takes away, with the
 * question that announces it, and where the menu opens. Neither needs a page, since the turns come
 * from a small sample story and the boxes are plain numbers.
 */
import { expect, test } from "vitest";
import { turnsOf } from "../model/sample-turns";
import { OFFLINE_TEXTS } from "../offline/story-texts";
import { countDeletedFrom } from "./count-deleted";
import { menuPlace } from "./menu-place";

const story = turnsOf({ says: "One" }, {}, { says: "Three", replies: [] }, { says: "Four", replies: ["a", "b"] });

// Visible counts a turn's message and one reply, while replies counts each saved alternative. So
// from t4:u there are 2 visible messages, but both replies of that turn go as well.
test.each([
  ["the latest reply", "t4:1", { visible: 1, replies: 2 }],
  ["the latest message", "t4:u", { visible: 2, replies: 2 }],
  ["a message without a reply", "t3:u", { visible: 3, replies: 2 }],
  ["a reply without a message before it", "t2:0", { visible: 4, replies: 3 }],
  ["the beginning", "t1:u", { visible: 6, replies: 4 }],
  ["what is gone already", "t9:u", null],
])("deleting from %s", (_from, id, gone) => {
  expect(countDeletedFrom(story, id)).toEqual(gone);
});

test("the question before a deletion has the right singular and plural", () => {
  const { deletionQuestion } = OFFLINE_TEXTS;
  expect(deletionQuestion({ visible: 1, replies: 2 })).toMatch(
    /^Remove 1 visible message including this one, plus 2 saved AI candidates in this suffix\?/,
  );
  expect(deletionQuestion({ visible: 2, replies: 1 })).toMatch(/2 visible messages .* 1 saved AI candidate in/);
});

const phone = { width: 390, height: 844 };
test.each([
  ["beside a message", { left: 12, right: 378, top: 300, bottom: 500 }, phone, { width: 330, left: 48, top: 264 }],
  [
    "above the foot of the page",
    { left: 12, right: 378, top: 800, bottom: 900 },
    phone,
    { width: 330, left: 48, top: 572 },
  ],
  [
    "a message that begins above the window",
    { left: 12, right: 200, top: -90, bottom: 600 },
    phone,
    { width: 330, left: 12, top: 12 },
  ],
  [
    "on a narrow phone",
    { left: 0, right: 300, top: 100, bottom: 200 },
    { width: 300, height: 600 },
    { width: 276, left: 12, top: 64 },
  ],
  ["without its message", null, phone, { width: 330, left: 48, top: 422 }],
])("where the menu opens: %s", (_where, message, view, place) => {
  // With a menu 250 high, the lowest top on the phone is 844 - 250 - 22 = 572, so a message at 800
  // gets 572 and not 764.
  expect(menuPlace(message, 250, view)).toEqual(place);
});
