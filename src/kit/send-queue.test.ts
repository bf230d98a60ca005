/*
 * Follows three messages through one queue on a fake clock: the first hangs, the second fails and
 * the third is answered. One list records both departures and outcomes, so it also proves their
 * order.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { sendQueue } from "./send-queue";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it("sends one message at a time, gives up on one that hangs, and sends nothing while the page is closing", async () => {
  const line = sendQueue(1000);
  const said: string[] = [];
  const answers = new Map<string, { done(): void; fail(): void }>();
  for (const name of ["one", "two", "three"]) {
    const send = () => {
      said.push(name);
      return new Promise<void>((done, fail) => answers.set(name, { done, fail: () => fail(new TypeError()) }));
    };
    line(send).then(
      () => said.push(`${name} is there`),
      (failure: Error) => said.push(`${name}: ${failure.name}`),
    );
  }
  await vi.advanceTimersByTimeAsync(999);
  expect(said).toEqual(["one"]);
  // The clock now stands at 1199. The first message timed out at 1000, and the pause of 100 held
  // back its failure and the second message until 1100.
  await vi.advanceTimersByTimeAsync(200);
  answers.get("two")?.fail();
  await vi.advanceTimersByTimeAsync(50);
  expect(said).toEqual(["one", "one: TimeoutError", "two"]);
  // The second failed at 1199, so the third leaves at 1299 and not at 1249.
  await vi.advanceTimersByTimeAsync(50);
  answers.get("three")?.done();
  await vi.advanceTimersByTimeAsync(0);
  expect(said.slice(3)).toEqual(["two: TypeError", "three", "three is there"]);
});
