import type { Markup } from "../../kit/html";
import type { FormValues, RpChatApp } from "../app/app-types";
import type { RpData } from "../model/story-data";
import { openEditor } from "./open-editor";
import { putRecord } from "./story-records";

/** A record as far as it is known: a new one has only the id that it is going to have. */
export type Known<Row> = Partial<Row> & { id: string };

export interface RecordDialog<Row> {
  title: string;
  /** Under which name unsaved words wait for this dialog to open again. */
  unsaved: string;
  /** For a new record: under which name they wait once it is part of the story. */
  editedAs?: string;
  record: Known<Row>;
  rows: (data: RpData) => Row[];
  formOf: (data: RpData, record: Known<Row>) => FormValues;
  body: (form: FormValues) => Markup;
  /** The record as the member wants it; fails with the sentence that says why it can't be so. */
  written: (data: RpData, record: Known<Row>, form: FormValues) => Row;
  saved?: string;
}

/**
 * The dialog in which a record of the story is edited or added. What is refused stays typed in it. The record can
 * change while it is open: only what the member has changed is laid over it as it is by then.
 */
export function openRecordDialog<Row extends { id: string }>(app: RpChatApp, dialog: RecordDialog<Row>): void {
  const { title, unsaved, editedAs, record, rows, formOf, body, written, saved } = dialog;
  const { model } = app;
  const storedIn = (data: RpData) => rows(data).find(({ id }) => id === record.id);
  openEditor(app, {
    title,
    unsaved,
    editedAs,
    body: body(formOf(model.data, record)),
    now() {
      const row = storedIn(model.data);
      return row && body(formOf(model.data, row));
    },
    async save(changes, values) {
      const outcome = await model.change((data) => {
        const row = storedIn(data);
        const wanted = row ? { ...formOf(data, row), ...changes } : values;
        putRecord(rows(data), written(data, row ?? record, wanted));
      });
      return outcome === "later" ? model.words.later : saved;
    },
  });
}
