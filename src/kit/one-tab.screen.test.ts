/*
 * Starts two pieces of work under one lock name and records the order of their steps.
 */
import { expect, test } from "vitest";
import { oneTabAtATime } from "./one-tab";
import { pause } from "./wait";

test("work under one name never overlaps, and a failure lets the next begin", async () => {
  const steps: string[] = [];
  const work = (name: string) => async () => {
    steps.push(`${name} begins`);
    await pause(10);
    steps.push(`${name} ends`);
    if (name === "one") throw new Error("Refused.");
    return name;
  };
  const one = oneTabAtATime("record", work("one"));
  const two = oneTabAtATime("record", work("two"));
  // This work had begun before it failed, so its error is passed on and the work isn't run again.
  await expect(one).rejects.toThrow("Refused.");
  expect(await two).toBe("two");
  expect(steps).toEqual(["one begins", "one ends", "two begins", "two ends"]);
});
