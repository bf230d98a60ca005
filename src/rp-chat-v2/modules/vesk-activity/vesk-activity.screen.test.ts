/*
 * Mounts the module on an element in the document and checks the displayed text for a valid and an
 * unreadable time.
 */
import { expect, it } from "vitest";
import { mountVeskActivity } from "./vesk-activity";

it("each change has the day in two digits and the time, if they are known", () => {
  const root = document.body.appendChild(document.createElement("div"));
  // Month 2 is March. Local date parts keep 14:30 correct in any time zone.
  const events = [
    { id: 1, type: "memory", title: "A pact", at: new Date(2026, 2, 5, 14, 30).toISOString() },
    { id: 2, type: "memory", title: "A storm", at: "yesterday" },
  ];
  const { destroy } = mountVeskActivity(root, { events });
  expect(root.textContent).toContain("05 Mar 2026, 14:30");
  expect(root.textContent).toContain("Unknown time");
  destroy();
  root.remove();
});
