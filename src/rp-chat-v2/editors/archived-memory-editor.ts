/*
 * Opens the dialog in which one archived memory is edited. The memory passes through memoryToForm
 * into form values, and on submission memoryFromForm builds a whole record again, which is checked
 * against the memory's locks before it is handed back to openRecordDialog. The field names in the
 * two tables below are the keys that the form conversion reads, so both sides have to change
 * together.
 */
import { submitButton } from "../../chat-ui/ui-components";
import { html } from "../../kit/html";
import { dialogActions } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { type FormRows, fields } from "../app/form-fields";
import { checkLocks } from "../hosts/locks";
import type { BibleEntry } from "../model/story-data";
import { MEMORY_LOCKS } from "../modules/memories/locks";
import { type MemoryField, memoryFromForm, memoryToForm } from "./archived-memory-form";
import { openRecordDialog } from "./record-dialog";

const TEXTS: FormRows<MemoryField> = [
  { name: "title", label: "Title", extra: { required: true } },
  { name: "text", label: "Entry", as: "area", extra: { required: true, rows: 6 } },
];
/**
 * The first choices have to agree with the fallbacks in memoryToForm: a memory without a type
 * opens as "Other", one without an importance as "Normal". "Unspecified" is also the exact word
 * that memoryFromForm turns back into an empty string, so under another wording it would be stored
 * as text.
 */
const DETAILS: FormRows<MemoryField> = [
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
 * Locks name fields as `modules/memories/` does. These are the ones that an archived memory stores under other names.
 */
const STORED_NAMES: Readonly<Record<string, string>> = { summary: "text", date: "story_when" };

/** Edits an archived memory. All others are edited in `modules/memories/`. */
export function editArchivedMemory(app: RpChatApp, memory: BibleEntry): void {
  openRecordDialog<BibleEntry>(app, {
    title: "Edit entry",
    draftKey: `entry memories ${memory.id}`,
    record: memory,
    rows: ({ memories }) => memories,
    formOf: memoryToForm,
    body: (form) =>
      html`
        ${fields(TEXTS, form)}
        <details class="more-fields">
          <summary>Memory details & knowledge boundaries</summary>
          ${fields(DETAILS, form)}
        </details>
        ${dialogActions(submitButton("Save entry"))}
      `,
    recordFromForm(data, row, form) {
      const changed = memoryFromForm(data, row, form);
      // A lock on "summary" compares the text of both records, while "title" has no other name and
      // is read as it is. A missing value reads as "", so a field that was absent and is left
      // empty counts as equal.
      checkLocks(row, changed, { read: (each, name) => each[STORED_NAMES[name] ?? name] ?? "", labels: MEMORY_LOCKS });
      return changed;
    },
    saved: app.model.texts.entrySaved,
  });
}
