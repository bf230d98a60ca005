/*
 * Runs a durable store over stores in memory, then a second one over the same log, which acts as
 * the next start and replays only the changes whose count is above the stored one.
 */
import { expect, it } from "vitest";
import { durableStore } from "./durable-store";
import { memoryChangeLog } from "./memory-change-log";
import { memoryStore } from "./memory-store";

it("makes changes again that never reached the disk, and leaves newer ones alone", async () => {
  const [device, log] = [memoryStore({ other: "kept" }), memoryChangeLog()];
  const store = durableStore(device, log);
  store.write("said", "I knock.");
  // The count is 1 here, while the log goes on to 3, so recovery has to repeat both the deletion
  // and the later write.
  const onDisk = device.all();
  store.remove("said");
  store.write("typed", "I open the");
  const last = device.all();

  const afterwards = memoryStore(onDisk);
  await durableStore(afterwards, log).recovered();
  expect(afterwards.all()).toEqual(last);

  // A change that was made without the log is newer than the log.
  device.write("typed", "I open the door");
  // The direct write left the stored count at 3, equal to the log's newest entry, so nothing is
  // replayed over it.
  await durableStore(device, log).recovered();
  expect(device.read("typed")).toBe("I open the door");
});

it("remembers a deletion for a day, and works without its database", async () => {
  const [device, log] = [memoryStore(), memoryChangeLog()];
  const store = durableStore(device, log, () => 0);
  for (const key of ["gone", "there"]) store.write(key, "Hi");
  store.remove("gone");
  await durableStore(device, log, () => 2 * 86_400_000).recovered();
  expect((await log.all()).map(({ key }) => key)).toEqual(["there"]);

  // A failing log costs only the recovery: the write still reports what the device's storage
  // answered.
  const fail = () => Promise.reject(new Error("No database."));
  const broken = durableStore(memoryStore(), { all: fail, put: fail, forget: fail });
  await broken.recovered();
  expect([broken.write("a", "b"), broken.read("a")]).toEqual([true, "b"]);
});
