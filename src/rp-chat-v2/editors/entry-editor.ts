import { html } from "../../kit/html";
import { newId } from "../../kit/ids";
import { startedHere } from "../actions/started-here";
import { dialogActions, openAppDialog } from "../app-dialog";
import type { RpChatApp } from "../app-types";
import type { BibleEntry } from "../model/story-data";
import { type FormRows, fields } from "../screens/form-fields";
import { submitButton } from "../ui-components";
import { CLASSIFICATIONS, entryOfForm, formOfEntry } from "./entry-record";
import { putRecord, type RecordKind, recordsOf } from "./story-records";
import { typedOver } from "./typed-changes";
import { keepUnsaved } from "./unsaved";

const ENTRY: FormRows = [
  { name: "title", label: "Title", extra: { required: true } },
  { name: "text", label: "Entry", as: "area", extra: { required: true, rows: 6 } },
];
const MEMORY: FormRows = [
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
const KNOWLEDGE: FormRows = [
  { name: "classification", label: "Classification", as: CLASSIFICATIONS.map(([label]) => label) },
];

/** Edits an entry of the kind, or adds one. */
export function entryEditor(app: RpChatApp, kind: RecordKind, row?: BibleEntry): void {
  let opened = formOfEntry(app.model.data, kind, row);
  // A new memory gets its lasting id from the service; the record itself is asked for it, should saving take two attempts.
  let record: Partial<BibleEntry> & { id: string } = row ?? { id: newId() };
  openAppDialog(
    app,
    row ? "Edit entry" : "Add entry",
    html`${fields(ENTRY, opened)}${
      kind === "memories" &&
      html`<details class="more-fields"><summary>Memory details & knowledge boundaries</summary>${fields(MEMORY, opened)}</details>`
    }${kind === "knowledge" && fields(KNOWLEDGE, opened)}${dialogActions(submitButton("Save entry"))}`,
    async (typed) => {
      const { data } = app.model;
      const started = startedHere(app);
      const now = recordsOf(data, kind).find(({ id }) => id === record.id);
      const form = now ? typedOver(formOfEntry(data, kind, now), opened, typed) : typed;
      const entry = entryOfForm(data, kind, now ?? record, form);
      putRecord(recordsOf(data, kind), entry);
      record = entry;
      opened = typed;
      forgetUnsaved();
      await app.model.save();
      started.finish("Entry saved to your account");
    },
  );
  const forgetUnsaved = keepUnsaved(app, `entry ${kind} ${row?.id ?? "new"}`);
}
