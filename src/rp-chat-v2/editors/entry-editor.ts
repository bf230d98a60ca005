/*
 * Opens one dialog for adding or editing an entry of any record kind. The kind decides which list
 * is searched, which extra fields appear and how the form is turned back into a record.
 * formOfEntry fills the form, entryOfForm builds the changed entry from it, and the locks are
 * checked before that entry is returned to openRecordDialog.
 */
import { submitButton } from "../../conversation/ui-components";
import { html } from "../../kit/html";
import { newId } from "../../kit/ids";
import { dialogActions } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { type FormRows, fields } from "../app/form-fields";
import { MEMORY_LOCKS } from "../features/memories/locks";
import { checkLocks } from "../hosts/locks";
import { CLASSIFICATIONS } from "../model/knowledge";
import type { BibleEntry } from "../model/story-data";
import { entryOfForm, formOfEntry, type MemoryField } from "./entry-record";
import { openRecordDialog } from "./record-dialog";
import { listOfKind, type RecordKind } from "./story-records";

const ENTRY: FormRows = [
  { name: "title", label: "Title", extra: { required: true } },
  { name: "text", label: "Entry", as: "area", extra: { required: true, rows: 6 } },
];
/**
 * The choices have to match the fallbacks in entry-record.ts, which show "Other", "Normal" and
 * "Unspecified" for empty fields. "Unspecified" is stored as an empty string again.
 */
const MEMORY: FormRows<MemoryField> = [
  { name: "whoRemembers", label: "Who remembers · comma separated" },
  { name: "whoInvolved", label: "Who was involved" },
  [
    { name: "when", label: "When · story date or relative time" },
    { name: "where", label: "Where" },
  ],
  [
    {
      name: "memoryType",
      label: "Memory type",
      as: [
        "Event",
        "Conversation",
        "Promise",
        "Conflict",
        "Relationship Moment",
        "Discovery",
        "Secret Learned",
        "Preference",
        "Habit",
        "Emotional Moment",
        "Achievement",
        "Injury/Physical Event",
        "Other",
      ],
    },
    { name: "importance", label: "Importance", as: ["Minor", "Normal", "Important", "Critical"] },
  ],
  {
    name: "emotion",
    label: "Emotional weight",
    as: ["Unspecified", "Positive", "Negative", "Mixed", "Neutral", "Unresolved"],
  },
];
/**
 * Built from the same table in which entryOfForm looks the chosen label up to set kind and
 * _category, so a new classification needs no change here.
 */
const KNOWLEDGE: FormRows = [
  { name: "classification", label: "Classification", as: CLASSIFICATIONS.map(([label]) => label) },
];

/** What is locked by the names that the lists' own editors know. */
const KEPT_AT: Readonly<Record<string, string>> = {
  name: "title",
  description: "text",
  summary: "text",
  date: "story_when",
};

/**
 * Edits an entry of the kind, or adds one. Members meet it at archived memories alone: each list has an editor of its own
 * in `features/`.
 */
export function entryEditor(app: RpChatApp, kind: RecordKind, row?: BibleEntry): void {
  // New entries of a kind share the key "new" for their unsaved text, as the id made below differs
  // at each opening.
  openRecordDialog<BibleEntry>(app, {
    title: row ? "Edit entry" : "Add entry",
    unsaved: `entry ${kind} ${row?.id ?? "new"}`,
    record: row ?? { id: newId() },
    rows: (data) => listOfKind(data, kind),
    formOf: (data, entry) => formOfEntry(data, kind, entry),
    // Title and text are asked for in all kinds. Memories add their details and knowledge its
    // classification; a World Bible entry has nothing more.
    body: (form) =>
      html`${fields(ENTRY, form)}${
        kind === "memories" &&
        html`<details class="more-fields"><summary>Memory details & knowledge boundaries</summary>${fields(MEMORY, form)}</details>`
      }${kind === "knowledge" && fields(KNOWLEDGE, form)}${dialogActions(submitButton("Save entry"))}`,
    written(data, entry, form) {
      const changed = entryOfForm(data, kind, entry, form);
      // A new entry has no earlier state, so undefined is passed in its place. For an existing one
      // the entry handed to this function is compared, not the row from the time of opening. A
      // lock on "description" or "summary" then reads the text, and one on "name" the title.
      checkLocks(row && entry, changed, {
        read: (each, name) => each[KEPT_AT[name] ?? name] ?? "",
        words: MEMORY_LOCKS,
      });
      return changed;
    },
    saved: app.model.words.entrySaved,
  });
}
