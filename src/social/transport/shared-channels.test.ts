/*
 * Checks that a channel outlives the handover between two listeners of the same name, and that a
 * new channel waits until the old one has been left. A fake client logs the joins and departures,
 * and the test decides when a departure completes.
 */
import { expect, test } from "vitest";
import { sharedChannels } from "./shared-channels";

test("a redrawn screen still gets changes, whether the old one ends before or after it begins", async () => {
  const log: string[] = [];
  const report: Record<string, (change: unknown) => void> = {};
  let leftChannel = () => {};
  const channel = {
    on(kind: string, _what: object, listener: (change: unknown) => void) {
      report[kind] = listener;
      return channel;
    },
    subscribe: () => log.push("joined"),
  };
  const watch = sharedChannels({
    channel: () => channel,
    removeChannel() {
      log.push("leaving");
      return new Promise<string>((done) => {
        leftChannel = () => done("ok");
      });
    },
  } as unknown as Parameters<typeof sharedChannels>[0]);
  const listen = (name: string) => watch("talk", [{ table: "messages" }], () => log.push(`${name} changed`));

  const endFirst = listen("first");
  // This isn't a change: a screen that is drawn again at each change would otherwise never stop.
  report.system?.({ status: "ok" });
  const endSecond = listen("second");
  endFirst();
  // Stopping twice counts once: the second listener still holds the channel, so nothing is left
  // yet.
  endFirst();
  report.postgres_changes?.({});
  expect(log.splice(0)).toEqual(["joined", "second changed"]);

  endSecond();
  listen("third");
  // The third listener has not joined, because the removal is still pending. Its join follows once
  // that promise settles.
  expect(log.splice(0)).toEqual(["leaving"]);
  leftChannel();
  await expect.poll(() => log).toEqual(["joined"]);
  report.postgres_changes?.({});
  expect(log).toEqual(["joined", "third changed"]);
});
