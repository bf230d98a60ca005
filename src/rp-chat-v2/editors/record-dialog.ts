import type { Markup } from "../../kit/html";
import { openAppDialog } from "../app/app-dialog";
import type { FormValues, RpChatApp } from "../app/app-types";
import { startedHere } from "../app/started-here";
import type { RpData } from "../model/story-data";
import { putRecord } from "./story-records";
import { keepUnsaved } from "./unsaved";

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

/** The dialog in which a record of the story is edited or added. What is refused stays typed in it. */
export function openRecordDialog<Row extends { id: string }>(app: RpChatApp, dialog: RecordDialog<Row>): void {
  const { title, unsaved, record, rows, formOf, body, written, saved } = dialog;
  const { model } = app;
  const opened = formOf(model.data, record);
  openAppDialog(app, title, body(opened), async (typed) => {
    const started = startedHere(app);
    const outcome = await model.change((data) => {
      const now = rows(data).find(({ id }) => id === record.id);
      const form = now ? typedOver(formOf(data, now), opened, typed) : typed;
      putRecord(rows(data), written(data, now ?? record, form));
    });
    forgetUnsaved();
    started.finish(outcome === "later" ? model.words.later : saved);
  });
  const forgetUnsaved = keepUnsaved(app, unsaved);
}

/**
 * A record can change while its dialog is open: the story goes on, and its continuity writes too. Only what the member
 * changed since `opened` is laid over the record as it is `now`.
 */
const typedOver = (now: FormValues, opened: FormValues, typed: FormValues): FormValues => ({
  ...now,
  ...Object.fromEntries(Object.entries(typed).filter(([name, value]) => value !== opened[name])),
});
