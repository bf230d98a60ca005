import type { Markup } from "../../kit/html";
import { openAppDialog } from "../app/app-dialog";
import type { FormValues, RpChatApp } from "../app/app-types";
import { startedHere } from "../app/started-here";
import type { RpData } from "../model/story-data";
import { putRecord } from "./story-records";
import { keepUnsaved, typedSince } from "./unsaved";

/** A record as far as it is known: a new one has only the id that it is going to have. */
export type Known<Row> = Partial<Row> & { id: string };

export interface RecordDialog<Row> {
  title: string;
  /** Under which name unsaved words wait for this dialog to open again. */
  unsaved: string;
  record: Known<Row>;
  rows: (data: RpData) => Row[];
  formOf: (data: RpData, record: Known<Row>) => FormValues;
  body: (form: FormValues) => Markup;
  /** The record as the member wants it; fails with the sentence that says why it can't be so. */
  written: (data: RpData, record: Known<Row>, form: FormValues) => Row;
  saved?: string;
}

/**
 * The dialog in which a record of the story is edited or added. What is refused stays typed in it. The record can change
 * while it is open: only what the member has changed is laid over it as it is by then.
 */
export function openRecordDialog<Row extends { id: string }>(app: RpChatApp, dialog: RecordDialog<Row>): void {
  const { title, unsaved, record, rows, formOf, body, written, saved } = dialog;
  const { model } = app;
  const storedIn = (data: RpData) => rows(data).find(({ id }) => id === record.id);
  openAppDialog(app, title, body(formOf(model.data, record)), async (values) => {
    const started = startedHere(app);
    const typed = await typedSince(app, unsaved, () => {
      const now = storedIn(model.data);
      return now && body(formOf(model.data, now));
    });
    if (!typed) return;
    const outcome = await model.change((data) => {
      const row = storedIn(data);
      const wanted = row ? { ...formOf(data, row), ...typed.changes } : values;
      putRecord(rows(data), written(data, row ?? record, wanted));
    });
    forgetUnsaved();
    started.finish(outcome === "later" ? model.words.later : saved);
  });
  const forgetUnsaved = keepUnsaved(app, unsaved);
}
