/*
 * Drives a sending line by a fake clock, with answers that come only when the test gives them. One
 * list holds what was really sent and another what the callers were told, so a repeated message
 * can be told apart from a repeated request.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { sendingLine } from "./sending-line";

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

it("sends one after the other, doesn't wait for ever, and never sends again what is still under way", async () => {
  const line = sendingLine(100);
  const sent: string[] = [];
  const answers = new Map<string, () => void>();
  const said: unknown[] = [];
  const say = (name: string) => {
    const sending = line(name, () => {
      sent.push(name);
      return new Promise<string>((done) => answers.set(name, () => done(`${name} is there`)));
    });
    // Records a failure by its name alone, which also keeps the rejection from going unhandled.
    sending.then(
      (answer) => said.push(answer),
      ({ name: failure }) => said.push(failure),
    );
  };
  for (const name of ["one", "two"]) say(name);
  await vi.advanceTimersByTimeAsync(99);
  expect(sent).toEqual(["one"]);
  // Brings the clock to 200: 100 for the time limit and 100 for the pause after a failure.
  await vi.advanceTimersByTimeAsync(101);
  expect(sent).toEqual(["one", "two"]);
  say("one");
  for (const name of ["two", "one"]) answers.get(name)?.();
  await vi.advanceTimersByTimeAsync(0);
  expect([sent, said]).toEqual([
    ["one", "two"],
    ["TimeoutError", "two is there", "one is there"],
  ]);
});

it("sends nothing for a retry that was given up, however many there were while the first try hung", async () => {
  const line = sendingLine(100);
  const failures: (() => void)[] = [];
  // Adds an entry whenever it is called, so the length of the list is the number of messages that
  // were sent.
  const send = () => new Promise<void>((_, fail) => failures.push(() => fail(new Error("No connection"))));
  const say = () => void line("one", send).catch(() => {});
  for (let tries = 0; tries < 3; tries += 1) {
    say();
    await vi.advanceTimersByTimeAsync(100);
  }
  say();
  await vi.advanceTimersByTimeAsync(50);
  expect(failures).toHaveLength(1);
  failures[0]?.();
  await vi.advanceTimersByTimeAsync(100);
  expect(failures).toHaveLength(2);
});
