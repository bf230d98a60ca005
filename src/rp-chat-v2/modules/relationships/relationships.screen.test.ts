/*
 * Mounts the module in a test page and works it by clicking, as a member would. One test covers
 * drawing with the sample data and after an update, the other saving and removing through host
 * callbacks. Each mount adds an element to the body, which is emptied after each test.
 */
import { afterEach, expect, it, vi } from "vitest";
import type { RelationshipsOptions, SavePairContext } from "./options";
import type { RelationshipPair } from "./pairs";
import { mountRelationships } from "./relationships";

function mounted(options: RelationshipsOptions = {}) {
  const element = document.body.appendChild(document.createElement("div"));
  const module = mountRelationships(element, options);
  const find = (selector: string) => element.querySelector<HTMLElement>(selector);
  return { element, module, find, press: (selector: string) => find(selector)?.click() };
}

afterEach(() => document.body.replaceChildren());

it("works on a page of its own with sample pairs, and says when there are none", () => {
  const { element, module, find } = mounted();
  expect([element.querySelectorAll(".srl-card").length, find(".srl-detail h2")?.textContent]).toEqual([
    8,
    "Robin ↔ Ines Halloran",
  ]);
  module.updateData({ relationships: [] });
  expect(element.textContent).toContain("No matching relationships found.");
  expect(element.textContent).toContain("Select a relationship to inspect its individual dynamics.");
  expect(() => mountRelationships(null as never)).toThrow("Provide a host HTMLElement");
});

it("the next change names the revision that the host has stored, and a failed removal removes nothing", async () => {
  const onSaveRelationship = vi.fn((_pair: RelationshipPair, _context: SavePairContext) => ({
    relationship: { revision: 4, trust: "Deep" },
  }));
  const onRemoveRelationship = () => Promise.reject(new Error("Not now."));
  const { module, find, press } = mounted({ onSaveRelationship, onRemoveRelationship });
  // The first save names the revision null of the sample pair. The host answers with revision 4,
  // so the second save has to name 4.
  for (const revision of [null, 4]) {
    press('[data-action="edit"]');
    press('[type="submit"]');
    // Saving is asynchronous, so the test waits until the dialog is gone before it checks the call
    // and starts the next round.
    await expect.poll(() => find("dialog")).toBeNull();
    expect(onSaveRelationship.mock.lastCall?.[1]).toMatchObject({ mode: "update", expectedRevision: revision });
  }
  expect(module.getSnapshot().relationships[0]).toMatchObject({ revision: 4, trust: "Deep", source: "manual" });

  press('[data-action="remove"]');
  press('[type="submit"]');
  await expect.poll(() => find("[role=alert]")?.textContent).toBe("Not now.");
  // A pair leaves the list only after the host's promise has resolved, so the rejection leaves all
  // 8.
  expect(module.getSnapshot().relationships).toHaveLength(8);
});
