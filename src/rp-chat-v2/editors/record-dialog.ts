import type { Markup } from "../../kit/html";
import type { FormValues, RpChatApp } from "../app/app-types";
import type { RpData } from "../model/story-data";
import { openEditor } from "./open-editor";
import { putRecord } from "./story-records";

/** A record, or a new one that only has its id yet. */
export type RecordOrNew<Row> = Partial<Row> & { id: string };

export interface RecordDialog<Row> {
  title: string;
  /** The name under which unsaved changes are kept until this dialog opens again. */
  draftKey: string;
  /** For a new record: the name under which they are kept once the record is part of the story. */
  draftKeyOnceSaved?: string;
  record: RecordOrNew<Row>;
  rows: (data: RpData) => Row[];
  formOf: (data: RpData, record: RecordOrNew<Row>) => FormValues;
  body: (form: FormValues) => Markup;
  /** The record with the values of the form. Fails with a sentence for the member if it can't be saved like that. */
  recordFromForm: (data: RpData, record: RecordOrNew<Row>, form: FormValues) => Row;
  saved?: string;
}

/**
 * Opens the dialog that edits a record of the story or adds one. If saving is refused, the text stays in it. The record
 * may change while the dialog is open, so only the fields that the member has changed are written.
 */
export function openRecordDialog<Row extends { id: string }>(app: RpChatApp, dialog: RecordDialog<Row>): void {
  const { title, draftKey, draftKeyOnceSaved, record, rows, formOf, body, recordFromForm, saved } = dialog;
  const { model } = app;
  const storedIn = (data: RpData) => rows(data).find(({ id }) => id === record.id);
  openEditor(app, {
    title,
    draftKey,
    draftKeyOnceSaved,
    body: body(formOf(model.data, record)),
    currentBody() {
      const row = storedIn(model.data);
      return row && body(formOf(model.data, row));
    },
    async save(changes, values) {
      const outcome = await model.change((data) => {
        const row = storedIn(data);
        const wanted = row ? { ...formOf(data, row), ...changes } : values;
        putRecord(rows(data), recordFromForm(data, row ?? record, wanted));
      });
      return outcome === "later" ? model.texts.later : saved;
    },
  });
}
