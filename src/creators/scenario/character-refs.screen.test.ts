/*
 * Works the published picker through real clicks and typing in a browser.
 */
import { expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { partOf } from "../../kit/part-of";
import { characterRefs } from "./character-refs";

it("gives a host a picker for a scenario's cast, and reports every choice", async () => {
  characterRefs();
  const chosen: string[][] = [];
  window.RerozoraScenarioCharacterRefs?.picker({
    draft: { carry: { cast: ["0", "1"] } },
    selected: ["1"],
    onChange: (ids) => chosen.push(ids),
    // Puts the picker on the page, where the clicks below can find it.
    modal: (_, picker) => document.body.append(picker),
  });
  await userEvent.click(partOf(document, '[data-sheet="0"]'));
  await userEvent.click(partOf(document, '[data-sheet="1"]'));
  // From "1", the first click appends "0"; the second takes "1" out and leaves "0".
  expect(chosen).toEqual([["1", "0"], ["0"]]);
  await userEvent.fill(partOf(document, "[type=search]"), "nobody");
  expect(partOf(document, ".sheet-rows").textContent).toBe("No matching Character Sheets in this cast.");
});
