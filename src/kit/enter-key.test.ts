/*
 * Puts made-up key events through both Enter checks, with the touch screen query stubbed, since
 * only sending depends on the device.
 */
import { afterEach, expect, test, vi } from "vitest";
import { isEnter, isEnterToSend } from "./enter-key";

afterEach(() => vi.unstubAllGlobals());

const pressed = (given: Partial<KeyboardEvent>) =>
  ({ key: "Enter", keyCode: 13, isComposing: false, shiftKey: false, ...given }) as KeyboardEvent;

// After the event come whether the device is a desk, whether the press is a real Enter, and
// whether it sends.
test.each([
  ["Enter at a desk", {}, true, true, true],
  ["Enter on a phone begins a paragraph", {}, false, true, false],
  ["Shift with Enter", { shiftKey: true }, true, true, false],
  ["the end of a composed word", { isComposing: true }, true, false, false],
  ["the same as Safari reports it", { keyCode: 229 }, true, false, false],
  ["any other key", { key: "a", keyCode: 65 }, true, false, false],
])("%s", (_case, event, isAtDesk, isPress, sends) => {
  // Only this exact query can match, and only for the phone's row.
  vi.stubGlobal("matchMedia", (query: string) => ({ matches: query === "(pointer: coarse)" && !isAtDesk }));
  expect([isEnter(pressed(event)), isEnterToSend(pressed(event))]).toEqual([isPress, sends]);
});
