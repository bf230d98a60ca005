/*
 * Connects the scenario's own rules to a list on the page and to a small editor. The list and the
 * editor both read the rules through `all` and store them through `put`, so the scenario behind
 * `now()` is the only place where they are kept. The add button opens the editor with null, and an
 * existing rule is passed in to be edited. After a save the list is drawn again.
 */
import { html } from "../../../kit/html";
import { newId } from "../../../kit/ids";
import { partOf } from "../../../kit/part-of";
import { pluralize } from "../../../kit/pluralize";
import { editEntry, trimTexts } from "../entry-editor";
import { entryList, latestOf, withEntry } from "../entry-list";
import type { ScenarioRule } from "../scene";
import type { StepTools } from "../step-page";

/** Returns a function that shows the rules again. */
export function ruleList(root: HTMLElement, { now, people, change }: StepTools): () => void {
  // Reads the rules at every call. A submit therefore builds on the list as it is then, not on the
  // one from when the editor was opened.
  const all = () => now().sceneSetup.rules;
  const put = (rules: readonly ScenarioRule[]) => change(new Map([["sceneSetup.rules", rules]]));
  const show = entryList<ScenarioRule>(root, {
    name: "rules",
    entries: all,
    change: put,
    count: { place: "#rule-count", text: ({ length }) => pluralize(length, "custom rule") },
    edit,
    // A rule has no title, so its first 30 characters stand in for one.
    nameOf: ({ text }) => text.slice(0, 30),
    labels: { edit: (rule) => `Edit rule: ${rule}`, remove: (rule) => `Remove rule: ${rule}` },
    none: html`<p class="step-hint">No additional rules yet. The Persona agency rule above always applies.</p>`,
    row: ({ text }) => html`<p class="entry-rule">${text}</p>`,
  });
  function edit(stored: ScenarioRule | null): void {
    editEntry(stored?.id ?? "", {
      title: stored ? "Edit Scenario Rule" : "Add Scenario Rule",
      save: stored ? "Save Rule" : "Add Rule",
      people: people(),
      entry: stored ?? {},
      now: () => latestOf(all(), stored),
      fields: [
        {
          name: "text",
          label: "Scenario rule",
          as: "area",
          limit: 1400,
          placeholder: "E.g. Nobody can enter the locked tower without the key.",
        },
      ],
      submit(entered) {
        // The text is trimmed before the check, so a rule of nothing but spaces is refused.
        const text = String(trimTexts(entered).text);
        if (!text) return { text: "Enter a rule before saving.", field: "text" };
        // An edited rule keeps its id, and only a new one gets a fresh id.
        put(withEntry(all(), { id: stored?.id ?? newId(), text }));
        show();
        return null;
      },
    });
  }
  partOf(root, "#add-rule").addEventListener("click", () => edit(null));
  return show;
}
