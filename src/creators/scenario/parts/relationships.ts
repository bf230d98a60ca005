/*
 * Lists how pairs of cast members are connected, and lets the user add, edit and delete these
 * connections. The entries live in `castSetup.relationships`; the list and the editor both read
 * them through `all` and write them through `put`. What the editor returns is normalized by
 * `readRelationship` and tested by `relationshipFault` before it is stored. A relationship whose
 * characters have left the cast stays listed with a warning, but can't be edited until they are
 * back.
 */
import { html } from "../../../kit/html";
import { newId } from "../../../kit/ids";
import { partOf } from "../../../kit/part-of";
import { pluralize } from "../../../kit/pluralize";
import {
  RELATIONSHIP_STATUSES,
  RELATIONSHIP_TYPES,
  type Relationship,
  readRelationship,
  relationshipFault,
} from "../cast";
import { type EditorField, editEntry, trimTexts } from "../entry-editor";
import { entryList, latestOf, withEntry } from "../entry-list";
import type { People } from "../sheets";
import type { StepTools } from "../step-page";

/**
 * The keys are what gets stored, the words are what the user sees. "limited" is also tested by
 * name below, where it decides whether `knownBy` is asked for and kept.
 */
const VISIBILITIES = new Map([
  ["public", "Common knowledge"],
  ["limited", "Only selected characters"],
  ["private", "Private / between them"],
]);

/** Returns a function that shows the relationships again. */
export function relationships(root: HTMLElement, { now, people, page, change }: StepTools): () => void {
  const all = () => now().castSetup.relationships;
  const put = (entries: readonly Relationship[]) => change(new Map([["castSetup.relationships", entries]]));
  const sheetName = (id: string, known: People) => known.sheet(id)?.name || "Missing Character Sheet";
  // `people()` is called each time, so the names in labels follow the current sheets.
  const nameOf = ({ a, b }: Relationship) => `${people().nameOrId(a)} and ${people().nameOrId(b)}`;

  const show = entryList<Relationship>(root, {
    name: "relationships",
    entries: all,
    change: put,
    count: { place: "#relationship-count", text: ({ length }) => pluralize(length, "relationship") },
    nameOf,
    none: html`<p class="step-hint">No relationships defined yet. Add a connection when the story needs one.</p>`,
    labels: { edit: (both) => `Edit relationship ${both}`, remove: (both) => `Delete relationship ${both}` },
    row({ a, b, type, status, dynamics, notes }) {
      const known = people();
      // This asks about the cast, not the sheet: a character who was taken out of the cast can be
      // shown by name and still be marked as missing.
      const isMissing = !known.cast.includes(a) || !known.cast.includes(b);
      // The notes only stand in when there are no dynamics. Empty parts are dropped, so no
      // separator is left over.
      const details = [type, status, dynamics || notes].filter(Boolean).join(" · ");
      return html`<h3><bdi>${sheetName(a, known)}</bdi> ↔ <bdi>${sheetName(b, known)}</bdi></h3>
        <p>${isMissing && html`<strong class="entry-warning">⚠ Missing from cast · </strong>`}${details}</p>`;
    },
    edit(relationship) {
      const { cast } = people();
      // The editor offers current cast members only. Without this test, a missing character would
      // be replaced by another one in the opened form.
      if (cast.includes(relationship.a) && cast.includes(relationship.b)) edit(relationship);
      else {
        page.explain(
          "Restore Missing Cast Member",
          "Add both linked Character Sheets back to the scenario cast before editing their relationship.",
        );
      }
    },
  });

  // Opens the editor for a stored relationship, or for a new one when given `null`. Nothing is
  // written until `submit` accepts the entry.
  function edit(stored: Relationship | null): void {
    const known = people();
    const [first = "", second = ""] = known.cast;
    // Characters without a sheet aren't offered, except the two whom the stored relationship
    // already links, so that editing it doesn't exchange them.
    const isOffered = (id: string) => known.hasSheet(id) || stored?.a === id || stored?.b === id;
    const cast = new Map(known.cast.filter(isOffered).map((id) => [id, known.label(id)]));
    // Spreading `null` adds nothing, so a new relationship starts with the first two of the cast.
    // For a stored one, its own pair replaces them.
    const { a, b } = { a: first, b: second, ...stored };
    // Makes sure that the preselected id is among the choices. With B and C on offer, A becomes B
    // while C stays C; with nothing on offer the result is empty.
    const start = (id: string) => (cast.has(id) ? id : ([...cast.keys()][0] ?? ""));
    editEntry(stored?.id ?? "", {
      title: stored ? "Edit Relationship" : "Add Relationship",
      save: stored ? "Save Relationship" : "Add Relationship",
      people: known,
      entry: { type: "Allies", status: "Established", visibility: "public", ...stored, a: start(a), b: start(b) },
      now: () => latestOf(all(), stored),
      fields: fieldsFor(cast),
      // The stored fields come first, so whatever the form doesn't ask for survives an edit. The
      // id is kept, or made for a new entry. Names in `knownBy` are dropped unless the visibility
      // is "limited", even if some were ticked before it was switched.
      submit(entered) {
        const written = readRelationship({
          ...stored,
          ...trimTexts(entered),
          id: stored?.id ?? `relation-${newId()}`,
          knownBy: entered.visibility === "limited" ? entered.knownBy : [],
        });
        // The entries and the cast are read again here, as both may have changed since the editor
        // opened.
        const fault = relationshipFault(written, all(), people().cast);
        // Returning a text refuses the entry and leaves the record as it was; `null` below means
        // that it was stored.
        if (fault) return { text: fault };
        put(withEntry(all(), written));
        show();
        return null;
      },
    });
  }
  partOf(root, "#add-relationship").addEventListener("click", () => {
    // This counts the ids in the cast, whether or not they have a sheet.
    if (now().carry.cast.length < 2) {
      page.explain("Add Characters First", "Select at least two characters to define a relationship.");
    } else edit(null);
  });
  return show;
}

/**
 * This has to stay a function. It depends on the cast, and it calls `optionsOf`, a constant that
 * is defined further down and doesn't exist yet while the module loads.
 */
const fieldsFor = (cast: ReadonlyMap<string, string>): EditorField[] => [
  { name: "a", label: "First character", as: "choice", choices: cast },
  { name: "b", label: "Second character", as: "choice", choices: cast },
  { name: "type", label: "Relationship type", as: "choice", choices: optionsOf(RELATIONSHIP_TYPES) },
  { name: "status", label: "Current relationship status", as: "choice", choices: optionsOf(RELATIONSHIP_STATUSES) },
  {
    name: "dynamics",
    label: "How do they interact?",
    as: "area",
    limit: 900,
    placeholder: "E.g. Protective, cautious, playful, hostile…",
  },
  {
    name: "history",
    label: "Shared history",
    as: "area",
    limit: 1400,
    placeholder: "E.g. They met during the siege and have worked together since.",
  },
  {
    name: "aView",
    label: "First character’s perspective",
    as: "area",
    limit: 700,
    placeholder: "Their own feelings, beliefs, or suspicions (optional).",
  },
  {
    name: "bView",
    label: "Second character’s perspective",
    as: "area",
    limit: 700,
    placeholder: "May be different from the first character’s perspective.",
  },
  { name: "visibility", label: "Who knows about this relationship?", as: "choice", choices: VISIBILITIES },
  {
    name: "knownBy",
    label: "Characters allowed to know about this relationship",
    as: "boxes",
    // Goes by the visibility entered in the form, matching the test in `submit` that empties the
    // list for the other choices.
    isShown: ({ visibility }) => visibility === "limited",
  },
  {
    name: "notes",
    label: "What is their relationship?",
    as: "area",
    limit: 1000,
    placeholder: "E.g. They were once rivals, but now share a secret…",
  },
];

/**
 * The stored value and the visible label are the same word, so rewording an option also changes
 * what is stored.
 */
const optionsOf = (words: readonly string[]) => new Map(words.map((each) => [each, each]));
