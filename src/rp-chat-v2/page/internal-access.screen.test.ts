/*
 * Drives the gate through a host whose answer the test swaps, first with answers that are ready at
 * once, then with one that is held back. The result is read both from `canOpen` and from a link's
 * hidden state.
 */
import { expect, test } from "vitest";
import { announceNow } from "../../kit/events";
import { findPublished } from "../../kit/publish";
import { internalAccess } from "./internal-access";

test("founders' routes only open if the host's latest answer grants everything that is needed", async () => {
  let answer: unknown = null;
  window.RerozoraFrontendConfig = { internalAccess: { authorize: () => answer } } as never;
  document.body.innerHTML = '<button data-route="lab"></button>';
  internalAccess();
  const gate = findPublished("RerozoraInternalAccess");
  const founder = { verified: true, founder: true, capabilities: ["beta_lab"] };
  const opened = async (said: unknown) => {
    answer = said;
    await gate?.refresh();
    return [gate?.canOpen(), document.querySelector<HTMLElement>("[data-route]")?.hidden];
  };
  expect(await opened(null)).toEqual([false, true]);
  expect(await opened({ ...founder, capabilities: [] })).toEqual([false, true]);
  // The text "true" isn't the boolean, and the gate compares strictly.
  expect(await opened({ ...founder, founder: "true" })).toEqual([false, true]);
  expect(await opened(founder)).toEqual([true, false]);

  let decided = 0;
  window.addEventListener("rerozora:internal-access-changed", () => {
    decided += 1;
  });
  let late = (_value: unknown) => {};
  answer = new Promise((done) => {
    late = done;
  });
  // This request waits until `late` is called. The gate was open after the last answer and closes
  // as soon as the request starts.
  const first = gate?.refresh();
  expect(gate?.canOpen()).toBe(false);
  answer = null;
  announceNow("rerozora:account-changed");
  await expect.poll(() => decided).toBe(1);
  // The grant comes after a newer refusal, so it neither opens the gate nor announces a second
  // decision.
  late(founder);
  await first;
  expect([gate?.canOpen(), decided]).toEqual([false, 1]);
});
