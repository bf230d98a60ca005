import { expect, test } from "vitest";
import { sharedChannels } from "./shared-channels";

test("a redrawn screen still gets changes, whether the old one ends before or after it begins", async () => {
  const log: string[] = [];
  const say: Record<string, (said: unknown) => void> = {};
  let leftChannel = () => {};
  const channel = {
    on(kind: string, _what: object, hear: (said: unknown) => void) {
      say[kind] = hear;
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
  const listen = (name: string) => watch("talk", [{ table: "messages" }], () => log.push(`${name} hears`));

  const endFirst = listen("first");
  // This isn't a change: a screen that is drawn again at each change would otherwise never stop.
  say.system?.({ status: "ok" });
  const endSecond = listen("second");
  endFirst();
  endFirst();
  say.postgres_changes?.({});
  expect(log.splice(0)).toEqual(["joined", "second hears"]);

  endSecond();
  listen("third");
  expect(log.splice(0)).toEqual(["leaving"]);
  leftChannel();
  await expect.poll(() => log).toEqual(["joined"]);
  say.postgres_changes?.({});
  expect(log).toEqual(["joined", "third hears"]);
});
