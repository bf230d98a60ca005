/*
 * Lists the scenario's secrets, who knows them and when they come out, and opens an editor to add
 * or change one. Both list and editor store through `put`, which also tells the caller through
 * `changed`. The number of secrets is limited, and the add button checks that before it opens the
 * editor.
 */
import { html } from "../../../kit/html";
import { newId } from "../../../kit/ids";
import { partOf } from "../../../kit/part-of";
import { pluralize } from "../../../kit/pluralize";
import { editEntry, trimTexts } from "../entry-editor";
import { entryList, latestOf, withEntry } from "../entry-list";
import { MAX_SECRETS, readSecret, type ScenarioSecret, SECRET_KINDS } from "../secrets";
import type { StepTools } from "../step-page";

/** Returns a function that shows the secrets again. */
export function secretList(
  root: HTMLElement,
  { now, people, page, change }: StepTools,
  changed: () => void,
): () => void {
  const all = () => now().reviewSetup.secrets;
  // `changed` is called after `change`, so that a caller who reads the scenario in it doesn't run
  // ahead of the update.
  const put = (secrets: readonly ScenarioSecret[]) => {
    change(new Map([["reviewSetup.secrets", secrets]]));
    changed();
  };
  const show = entryList<ScenarioSecret>(root, {
    name: "secrets",
    entries: all,
    change: put,
    count: { place: "#secret-count", text: ({ length }) => pluralize(length, "entry", "entries") },
    edit,
    nameOf: ({ title }) => title || "Untitled",
    none: html`<p class="step-hint">
      No secret entries yet. Add hidden facts, character beliefs, suspicions, or unresolved questions if your scenario
      needs them.
    </p>`,
    // `label` is handed to `map` as a bare function, so it must work without `this`. With no
    // knowers the joined text is empty and the fallback sentence takes its place.
    row: ({ title, kind, details, knownBy, reveal }) => html`
      <h3><bdi>${title || "Untitled"}</bdi> <span class="step-tag">${SECRET_KINDS[kind]}</span></h3><p>${details}</p>
      <p>Knows: ${knownBy.map(people().label).join(", ") || "Nobody in the selected cast"}</p>
      ${reveal && html`<p>Reveal when: ${reveal}</p>`}`,
  });
  function edit(stored: ScenarioSecret | null): void {
    // Taken once per opening, so the boxes and the note about an empty cast go by the same people.
    const known = people();
    editEntry(stored?.id ?? "", {
      title: stored ? "Edit Knowledge Entry" : "Add Knowledge Entry",
      save: stored ? "Save Entry" : "Add Entry",
      people: known,
      entry: stored ?? { kind: "secret" },
      now: () => latestOf(all(), stored),
      fields: [
        { name: "title", label: "Entry Title *", limit: 120 },
        { name: "kind", label: "Knowledge Type", as: "choice", choices: new Map(Object.entries(SECRET_KINDS)) },
        { name: "details", label: "What is known or believed? *", as: "area", limit: 1600 },
        {
          name: "knownBy",
          label: "Who knows this?",
          as: "boxes",
          ...(known.cast.length === 0 && { note: "Add characters in Step 2 before assigning knowers." }),
        },
        { name: "reveal", label: "When can this be revealed?", as: "area", limit: 600 },
      ],
      submit(entered) {
        const written = trimTexts(entered);
        // The message points to the first empty field. With the title "The heir" and no details
        // that is `details`; with both empty it is `title`.
        if (!written.title || !written.details) {
          return { text: "Title and details are required.", field: written.title ? "details" : "title" };
        }
        // `readSecret` gets only what the form returned and the id. A new property of a secret
        // therefore needs a form field too, or has to be carried over here.
        put(withEntry(all(), readSecret({ ...written, id: stored?.id ?? newId() })));
        show();
        return null;
      },
    });
  }
  partOf(root, "#add-secret").addEventListener("click", () => {
    // Only adding is limited; existing entries can be edited with a full list. The number in the
    // message is written out and must change together with `MAX_SECRETS`.
    if (all().length < MAX_SECRETS) edit(null);
    else page.explain("Knowledge entry limit", "A scenario can have up to 40 entries.");
  });
  return show;
}
