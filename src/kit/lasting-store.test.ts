/*
 * Plays a crash by handing the same notes to a new store, and checks what `recovered` then
 * changes.
 */
import { expect, it } from "vitest";
import { lastingStore } from "./lasting-store";
import { notesOf } from "./notes-double";
import { storeOf } from "./storage-double";

it("makes changes again that never reached the disk, and leaves newer ones alone", async () => {
  const [device, notes] = [storeOf({ other: "kept" }), notesOf()];
  const store = lastingStore(device, notes);
  store.write("said", "I knock.");
  // The counter stands at 1 here. The deletion and the next write are noted as 2 and 3, so
  // recovery repeats just those two.
  const onDisk = device.all();
  store.remove("said");
  store.write("typed", "I open the");
  const last = device.all();

  const afterwards = storeOf(onDisk);
  await lastingStore(afterwards, notes).recovered();
  expect(afterwards.all()).toEqual(last);

  // A change that was made without a note is newer than the notes.
  device.write("typed", "I open the door");
  // The counter already equals the newest note, 3, so no note is applied.
  await lastingStore(device, notes).recovered();
  expect(device.read("typed")).toBe("I open the door");
});

it("remembers a deletion for a day, and works without its database", async () => {
  const [device, notes] = [storeOf(), notesOf()];
  const store = lastingStore(device, notes, () => 0);
  for (const key of ["gone", "there"]) store.write(key, "Hi");
  store.remove("gone");
  // Two days on, the deletion noted at 0 is over a day old, so its note goes. Notes with text have
  // no such limit.
  await lastingStore(device, notes, () => 2 * 86_400_000).recovered();
  expect((await notes.all()).map(({ key }) => key)).toEqual(["there"]);

  const fail = () => Promise.reject(new Error("No database."));
  // `write` answers for the device alone, so a note that fails changes nothing.
  const broken = lastingStore(storeOf(), { all: fail, put: fail, forget: fail });
  await broken.recovered();
  expect([broken.write("a", "b"), broken.read("a")]).toEqual([true, "b"]);
});
