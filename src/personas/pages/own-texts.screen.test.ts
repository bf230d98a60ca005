/*
 * Plays a member's typing through a change of the same notes elsewhere. `open` acts as a page
 * load: it draws the fields anew and calls `ownTexts` again, so typed text comes back only through
 * the tab's storage.
 */
import { expect, it } from "vitest";
import { readPersona } from "../../device/personas";
import { draw, html } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import type { Change } from "../store/changes";
import { ownTexts } from "./own-texts";

it("notes that another device has saved are shown before the member's own replace them", () => {
  let store = { personas: [readPersona({ id: "p", notes: "Tall." })], defaultId: null, recent: [] };
  const said: string[] = [];
  function open() {
    draw(
      document.body,
      html`<textarea id="notes-input"></textarea><button id="save-notes"></button>
        <textarea id="preference-input"></textarea><button id="save-preferences"></button>`,
    );
    const change = (wanted: Change) => {
      store = wanted(store) as typeof store;
      return true;
    };
    ownTexts(document.body, { persona: () => store.personas[0], change, showStatus: (text) => said.push(text) })();
    return partOf<HTMLTextAreaElement>(document.body, "#notes-input");
  }
  const save = () => partOf(document.body, "#save-notes").click();
  const notes = open();
  notes.value = "Small.";
  notes.dispatchEvent(new InputEvent("input"));
  // The member began from "Tall.", so this newer text makes the first save join both versions
  // instead of storing "Small.".
  store = { ...store, personas: [readPersona({ id: "p", notes: "Taller." })] };

  const both = "Taller.\n\nSmall.";
  expect(open().value).toBe("Small.");
  save();
  expect([open().value, store.personas[0]?.notes]).toEqual([both, "Taller."]);
  // The first save made "Taller." the text to compare with, so this one finds nothing newer and
  // stores the field.
  save();
  expect(store.personas[0]?.notes).toBe(both);
  expect(said).toEqual([expect.stringContaining("This was changed elsewhere"), "Notes saved on this device."]);
  expect(sessionStorage).toHaveLength(0);
});
