/*
 * Checks that a form and its stored draft stay in step without damaging what a member has written.
 * Each test draws plain fields, binds them with `recordForm` and lets its changes go to a draft
 * from `currentDraft`. The first test puts two forms over one device, the others use one form
 * each.
 */
import { expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { valueAt } from "../../kit/field-paths";
import { draw, html } from "../../kit/html";
import { memoryStore } from "../../kit/memory-store";
import { partOf } from "../../kit/part-of";
import { recordOf } from "../../kit/read";
import { textLimits } from "../../kit/text-limits";
import { currentDraft } from "./current-draft";
import { type FormField, recordForm } from "./record-form";

/**
 * 46 characters, repeated 40 times: the 1,840 that the counter shows, far over the limit of 500.
 */
const LONG = "Mira was born on a ferry between two islands. ".repeat(40);

const ENTRIES: FormField[] = [
  { path: "profile.life_history.background", also: ["backstory"], limit: 500 },
  { path: "profile.relationships.family", limit: 500 },
];

it("two tabs can edit one draft, and a long text stays whole until it is edited", async () => {
  const device = memoryStore({
    draft: JSON.stringify({ backstory: LONG, profile: { relationships: { family: ["Mother", "Brother"] } } }),
  });
  // Opens the draft anew for each look, so the test sees what the device holds and not what one of
  // the tabs remembers.
  const now = () => currentDraft(device, "draft", recordOf).now();
  const tab = () => {
    const root = document.body.appendChild(document.createElement("div"));
    draw(
      root,
      html`${ENTRIES.map(({ path }, at) => html`<textarea id="field-${at}" name="${path}"></textarea><p id="field-${at}-count"></p>`)}`,
    );
    const draft = currentDraft(device, "draft", recordOf);
    recordForm(root, new AbortController().signal, { entries: ENTRIES, record: draft.now(), changed: draft.change });
    return root;
  };
  // Both tabs are filled before either is edited, so the second still shows the old family when it
  // saves its own field. The last check proves that this doesn't bring "Brother" back.
  const [one, other] = [tab(), tab()];
  expect(partOf(one, "#field-0-count").textContent).toBe("1,840/500");

  await userEvent.fill(partOf(one, "#field-1"), "Mother, Aunt");
  expect([valueAt(now(), "backstory"), valueAt(now(), "profile.relationships.family")]).toEqual([
    LONG,
    ["Mother", "Aunt"],
  ]);
  // Editing the field writes the new text, without its trailing space, under its path and under
  // `backstory`, where it was read from.
  await userEvent.fill(partOf(other, "#field-0"), "Mira was born on a ferry. ");
  expect(now()).toEqual({
    backstory: "Mira was born on a ferry.",
    profile: {
      life_history: { background: "Mira was born on a ferry." },
      relationships: { family: ["Mother", "Aunt"] },
    },
  });
});

it("showing the record again leaves a text that is being typed as it is", async () => {
  const root = document.body.appendChild(document.createElement("div"));
  const entries: FormField[] = [{ path: "story" }, { path: "aliases", storedAs: "list" }];
  draw(root, html`${entries.map(({ path }) => html`<input id="${path}" name="${path}">`)}`);
  const draft = currentDraft(memoryStore(), "draft", recordOf);
  const form = recordForm(root, new AbortController().signal, { entries, record: {}, changed: draft.change });
  const [story, aliases] = [partOf<HTMLInputElement>(root, "#story"), partOf<HTMLInputElement>(root, "#aliases")];
  await userEvent.fill(story, "She waits ");
  await userEvent.fill(aliases, "Ash, ");
  // The trailing space and comma are unfinished typing. Putting the stored values back into the
  // fields would remove them under the member's hands.
  form.show(draft.now());
  expect([story.value, aliases.value]).toEqual(["She waits ", "Ash, "]);
  // These values differ from what was typed, so here the fields do have to follow the record.
  form.show({ story: "She left.", aliases: ["Ash", "Birch"] });
  expect([story.value, aliases.value]).toEqual(["She left.", "Ash, Birch"]);
});

it("a text that is too long is kept whole, with a message", async () => {
  textLimits();
  const root = document.body.appendChild(document.createElement("div"));
  draw(root, html`<textarea id="tale" name="tale"></textarea>`);
  const draft = currentDraft(memoryStore(), "draft", recordOf);
  recordForm(root, new AbortController().signal, {
    entries: [{ path: "tale", limit: 5 }],
    record: {},
    changed: draft.change,
  });
  // Six characters against a limit of 5: the message counts the one in excess, and the draft still
  // gets all six.
  await userEvent.fill(partOf(root, "#tale"), "Longer");
  expect([partOf(root, ".too-long").textContent, draft.now()]).toEqual(["1 character too long", { tale: "Longer" }]);
});
