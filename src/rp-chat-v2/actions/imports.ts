/*
 * Offers a sample history for download and imports files of the same format. The name
 * "import-file" stands for two steps: the action opens the file chooser, and the file handler
 * takes the chosen file. `readFixture` checks the whole file before a row is added to the story's
 * imports and saved.
 */
import { downloadFile } from "../../kit/download";
import { html } from "../../kit/html";
import { newId } from "../../kit/ids";
import { type Fields, isRecord, textOf } from "../../kit/read";
import { doneButton, openAppDialog } from "../app/app-dialog";
import type { Actions, FileInputs } from "../app/app-types";
import { identified } from "../model/rows";
import { startedHere } from "./started-here";
import { wholeId } from "./whole-id";

/**
 * Written into the sample and required on import, so changing it shuts out files downloaded
 * before.
 */
const FORMAT = "rerozora-preview-fixture-v1";
/**
 * In bytes: 1,048,576. A file of exactly this size still passes.
 */
const LARGEST = 1024 * 1024;

const SAMPLE = {
  format: FORMAT,
  title: "Synthetic RP history",
  records: [{ id: "local-sample", role: "assistant", content: "The conservatory is neutral ground." }],
};

export const IMPORT_ACTIONS: Actions = {
  "download-fixture": () => downloadFile("synthetic-history.json", JSON.stringify(SAMPLE, null, 2)),
  "import-file"({ root }) {
    const chooser = root.querySelector<HTMLInputElement>("#import-file");
    if (!chooser) return;
    // Without this, choosing the same file again would fire no change event.
    chooser.value = "";
    chooser.click();
  },
  "import-detail"(app, args) {
    const row = identified(app.model.data.imports, "import").find(({ id }) => id === wholeId(args));
    openAppDialog(
      app,
      "Import provenance",
      html`<pre class="record-text">${JSON.stringify(row, null, 2)}</pre>${doneButton("Close")}`,
    );
  },
};

export const IMPORT_FILES: FileInputs = {
  async "import-file"(app, file) {
    // Checked before the text is read, so a huge file is never loaded or parsed.
    if (file.size > LARGEST) throw new Error("Use a synthetic fixture under 1 MB.");
    const { title, records } = readFixture(JSON.parse(await file.text()));
    const { model } = app;
    const started = startedHere(app);
    model.data.imports.push({ id: newId(), title, count: records.length, records, at: new Date().toISOString() });
    await model.save();
    started.finish("Synthetic history metadata imported. No automatic facts promoted.");
  },
};

function readFixture(file: unknown): { title: string; records: Fields[] } {
  const records = isRecord(file) && file.format === FORMAT && Array.isArray(file.records) ? file.records : null;
  const isWhole = records?.every(
    (record) => isRecord(record) && typeof record.id === "string" && typeof record.content === "string",
  );
  // `isWhole` is undefined when there are no records to check. An empty list passes, since `every`
  // is true for it, and is imported with a count of 0.
  if (!isRecord(file) || !records || !isWhole) {
    throw new Error("Only the downloadable synthetic preview fixture format is supported.");
  }
  return { title: textOf(file.title) || "Synthetic import", records };
}
