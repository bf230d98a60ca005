/*
 * Plays random sequences of member actions, late answers and outside changes against a real module
 * frame, and checks that typed text survives them. `unsaved` is the test's own record of what must
 * not be lost; the drafts and the records are what the code under test makes of it. Each run ends
 * by answering what is still waiting, opening the editors again and comparing both sides. The
 * diary lists the steps of a run in order.
 */
import { expect, it } from "vitest";
import { html } from "../../../kit/html";
import { type Dice, runRandomly } from "../../../kit/random-runs";
import { pause } from "../../../kit/wait";
import { draftsInMemory } from "./field-values";
import { openFormDialog } from "./form-dialog";
import type { ModuleDialog } from "./module-dialog";
import { moduleFrame } from "./module-frame";

/**
 * A member types in the editors of two records, saves, closes and opens them in any order, leaves the module and comes
 * back. Answers come late or refuse, and another device changes the records in the meantime. At the end, all text that
 * was typed is either saved or still in its editor, and no editor has any other text.
 */
async function live({ roll, oneOf }: Dice, diary: string[]): Promise<void> {
  const element = document.body.appendChild(document.createElement("div"));
  // Created outside the frame, because a frame that is mounted after `leaves` has to find the text
  // typed in the earlier one.
  const drafts = draftsInMemory();
  const mounted = () => moduleFrame(element, { prefix: "swb", drafts, screen: () => html``, pressed() {} });
  let frame = mounted();
  const records = new Map(["a", "b"].map((id) => [id, { title: "Lamp", text: "It burns." }]));
  const unsaved = new Map<string, string>();
  // Requests that wait, oldest first. Each is settled by calling its function, so an answer can
  // come after its dialog has closed or its frame was destroyed.
  const answers: (() => void)[] = [];
  const find = (selector: string) => element.querySelector<HTMLInputElement>(selector);
  const open = (id: string) => {
    const stored = records.get(id) ?? { title: "", text: "" };
    const body: ModuleDialog["body"] = () =>
      html`<input name="title" value="${stored.title}"><textarea name="text">${stored.text}</textarea><button></button>`;
    const save = (typed: Readonly<Record<string, readonly string[]>>) =>
      new Promise<string>((done, refuse) => {
        const isTaken = roll(3) > 0;
        answers.push(() => {
          diary.push(`${id} ${isTaken ? "saved" : "refused"}: ${JSON.stringify(typed)}`);
          if (!isTaken) return refuse(new Error("Not now."));
          for (const [name, [words = ""]] of Object.entries(typed)) {
            Object.assign(stored, { [name]: words });
            // Only the words that were sent count as saved. If "Words 3" was sent and "Words 5"
            // typed since, the answer for "Words 3" leaves the entry, and the editor must still
            // hold "Words 5".
            if (unsaved.get(`${id} ${name}`) === words) unsaved.delete(`${id} ${name}`);
          }
          done("Saved.");
        });
      });
    openFormDialog(frame, { key: `edit:${id}`, title: id, body }, save, String);
  };

  for (let step = 0; step < 16; step += 1) {
    // The title of an open dialog is its record's id, so the step concerns the editor that is on
    // the screen.
    const id = frame.dialog?.title ?? oneOf(["a", "a", "b"]);
    const name = oneOf(["title", "text"]);
    const does = oneOf([
      ...(frame.dialog ? ["writes", "writes", "saves", "closes", "leaves"] : ["opens", "opens"]),
      "is answered",
      "reads news",
    ]);
    const field = find(`[name=${name}]`);
    diary.push(`${does} ${id} ${name} ${step}`);
    if (does === "opens") open(id);
    if (does === "saves") find("form button:not([type])")?.click();
    if (does === "closes") frame.close();
    if (does === "leaves") {
      frame.destroy();
      frame = mounted();
    }
    if (does === "is answered") answers.shift()?.();
    if (does === "reads news") Object.assign(records.get(id) ?? {}, { [name]: `News ${step}` });
    // A member can't type into a read-only field, though a script could still set its value.
    // Without this check the test would expect words that nobody was able to type.
    if (does === "writes" && field && !field.readOnly) {
      // The step number makes the words unique within a run, so a mix-up between fields or editors
      // shows.
      field.value = `Words ${step}`;
      unsaved.set(`${id} ${name}`, field.value);
      field.dispatchEvent(new InputEvent("input", { bubbles: true }));
    }
    // No member acts before the page has dealt with an answer.
    if (does === "is answered" || roll(4) === 0) await pause(0);
    frame.draw();
  }
  for (const answer of answers) answer();
  await pause(0);
  frame.close();
  for (const [place, words] of unsaved) {
    const [id = "", name = ""] = place.split(" ");
    open(id);
    expect(find(`[name=${name}]`)?.value, place).toBe(words);
    frame.close();
  }
  // The opposite check: a draft may remain only for text that is still unsaved. One left over from
  // a saved field would hide later news in that field.
  for (const id of records.keys()) {
    const waiting = Object.keys(drafts.read(`edit:${id}`)).map((name) => `${id} ${name}`);
    expect([...unsaved.keys()], id).toEqual(expect.arrayContaining(waiting));
  }
  frame.destroy();
  element.remove();
}

it("no word that was typed into an editor is lost", () => runRandomly(60, live));
