/*
 * Shows the optional story hooks as a list and edits them one at a time. Reading goes through
 * `all` and storing through `put`, for the list as well as for the editor. A submit checks the
 * title, merges the form into the hook, stores the whole list and draws it again.
 */
import { html } from "../../../kit/html";
import { newId } from "../../../kit/ids";
import { partOf } from "../../../kit/part-of";
import { pluralize } from "../../../kit/pluralize";
import { editEntry, trimTexts } from "../entry-editor";
import { entryList, latestOf, withEntry } from "../entry-list";
import type { StepTools } from "../step-page";
import { readHook, type StoryHook } from "../timeline";

/** Returns a function that shows the hooks again. */
export function hookList(root: HTMLElement, { now, people, change }: StepTools): () => void {
  const all = () => now().timelineSetup.hooks;
  const put = (hooks: readonly StoryHook[]) => change(new Map([["timelineSetup.hooks", hooks]]));
  const show = entryList<StoryHook>(root, {
    name: "hooks",
    entries: all,
    change: put,
    count: { place: "#hook-count", text: ({ length }) => pluralize(length, "hook") },
    // Needs no fallback for hooks saved here, as `submit` refuses an empty title.
    nameOf: ({ title }) => title,
    edit,
    none: html`<div class="empty-list">
      <h3>Leave room for possibility</h3>
      <p>Plot hooks are optional. Add mysteries, goals, and unresolved questions when useful.</p>
    </div>`,
    // The names come from `people()` at the time of drawing, so the returned function also brings
    // renamed characters up to date.
    row: ({ title, details, linkedCharacterIds }) => html`
      <h3><bdi>${title}</bdi></h3>
      <p>${details || "No details added."}</p>
      ${
        linkedCharacterIds.length > 0 &&
        html`<p>Character Sheets: ${linkedCharacterIds.map(people().label).join(", ")}</p>`
      }
    `,
  });
  function edit(stored: StoryHook | null): void {
    editEntry(stored?.id ?? "", {
      title: stored ? "Edit Story Hook" : "Add Story Hook",
      save: stored ? "Save Hook" : "Add Story Hook",
      people: people(),
      entry: stored ?? {},
      // A function rather than a value, so that the editor can ask for the hook as it is stored at
      // that moment.
      now: () => latestOf(all(), stored),
      fields: [
        { name: "title", label: "Hook or Goal *", limit: 120, placeholder: "E.g. A secret letter" },
        {
          name: "details",
          label: "Why does this matter?",
          as: "area",
          limit: 1400,
          placeholder: "A possibility to explore, not a fixed outcome.",
        },
        { name: "linkedCharacterIds", label: "Characters connected to this hook", as: "sheets" },
      ],
      submit(entered) {
        const written = trimTexts(entered);
        if (!written.title) return { text: "Give this story hook a title.", field: "title" };
        // The order of the spreads matters: what the form returned wins over the stored hook, and
        // properties that the form doesn't have are kept. The stored title "Letter" and the
        // written title "Map" give "Map" under the same id. The id comes last so that nothing
        // replaces it.
        put(withEntry(all(), readHook({ ...stored, ...written, id: stored?.id ?? newId() })));
        show();
        return null;
      },
    });
  }
  partOf(root, "#add-hook").addEventListener("click", () => edit(null));
  return show;
}
