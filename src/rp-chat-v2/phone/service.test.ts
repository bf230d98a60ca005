import { expect, test } from "vitest";
import { messageIn } from "./service";

test.each([
  ["user", "persona"],
  ["persona", "persona"],
  ["character", "character"],
])("on the phone, what a %s has written stands on the side of the %s", (sender_kind, side) => {
  expect(messageIn({ id: "1", content: "Hi", sender_kind }, "t")).toMatchObject({ body: "Hi", sender_kind: side });
});
