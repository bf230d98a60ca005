/*
 * Tests how a draft on the device combines with changes that are still only on the page: when they
 * are shown, when they are stored, and when they are dropped because the member or the draft has
 * changed.
 */
import { expect, it } from "vitest";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { memoryStore } from "../../kit/memory-store";
import { recordOf } from "../../kit/read";
import { currentDraft, draftPicture } from "./current-draft";

it("a change that a full device refuses stays visible, is stored with the next one, and is never shown to another member", () => {
  let isFull = true;
  const inner = memoryStore();
  // While `isFull` is true, this returns false and stores nothing.
  const device = { ...inner, write: (key: string, text: string) => !isFull && inner.write(key, text) };
  const draft = currentDraft(device, "draft", recordOf);
  const picture = draftPicture(device, "picture");
  expect([draft.change(new Map([["name", "Mira"]])), picture.change("data:…")]).toEqual([false, false]);
  // A visitor who signs in while writing keeps the draft.
  inner.write(OWNER_KEY, "one");
  // Both values were kept while no owner was stored, so whoever signs in next can still read them.
  expect([draft.now(), picture.now()]).toEqual([{ name: "Mira" }, "data:…"]);
  isFull = false;
  // The waiting name is merged with the new age, so one successful write stores both.
  expect(draft.change(new Map([["age", "31"]]))).toBe(true);
  expect(inner.read("draft")).toBe('{"name":"Mira","age":"31"}');

  isFull = true;
  draft.change(new Map([["name", "Aurel"]]));
  inner.write(OWNER_KEY, "two");
  // Aurel was noted under owner “one”. For “two” only the stored draft counts.
  expect(draft.now()).toEqual({ name: "Mira", age: "31" });
});

it("a change that isn't stored yet never gets into a draft that another tab has opened", () => {
  const device = memoryStore({ draft: '{"id":"a","name":"Mira"}' });
  const draft = currentDraft(device, "draft", recordOf);
  draft.note(new Map([["name", "Mira Vane"]]));
  expect([draft.now().name, device.read("draft")]).toEqual(["Mira Vane", '{"id":"a","name":"Mira"}']);
  device.write("draft", '{"id":"b","name":"Bruno"}');
  // The waiting name was noted for id “a”. Reading a draft with id “b” drops it.
  expect(draft.now().name).toBe("Bruno");
  draft.note(new Map([["age", "31"]]));
  expect(draft.flush()).toBe(true);
  expect(device.read("draft")).toBe('{"id":"b","name":"Bruno","age":"31"}');
});
