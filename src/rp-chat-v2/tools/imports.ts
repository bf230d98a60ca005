/*
 * Imports a small JSON file of story history and lists what has been imported. The button opens a
 * hidden file chooser, and the chosen file goes to the handler of the same name in `FILES`. That
 * checks the file as a whole before it adds a row to the model's imports and saves. The
 * downloadable sample is in the format that the check accepts.
 */
import "../editors/records.css";
import { btn, empty, note } from "../../conversation/ui-components";
import { downloadFile } from "../../kit/download";
import { html, type Markup } from "../../kit/html";
import { newId } from "../../kit/ids";
import { type Fields, isRecord, textOf, wordOf } from "../../kit/read";
import { doneButton, openAppDialog } from "../app/app-dialog";
import type { RpChatApp } from "../app/app-types";
import { startedHere } from "../app/started-here";
import type { Actions, FileInputs, Tool } from "../app/tool";
import { wholeId } from "../app/whole-id";
import { identified } from "../model/rows";
import { tools } from "./pieces";

function importsScreen({ model }: RpChatApp): Markup {
  // `import-detail` calls `identified` with the same arguments, so the id in a button leads back
  // to its row.
  const imports = identified(model.data.imports, "import");
  return html`${note(
    "Local synthetic imports only. Import history metadata is never displayed as a count of generated memories.",
  )}${tools(btn("download-fixture", "Download synthetic fixture"), btn("import-file", "Import preview JSON", "primary"))}<input type="file" id="import-file" accept="application/json,.json" hidden>${imports.map(
    (row) =>
      html`<article class="tile record-card"><h3>${wordOf(row.title)}</h3><p>${wordOf(row.count)} source records · preserved as import metadata</p><small>${wordOf(row.at)}</small>${btn(`import-detail:${wordOf(row.id)}`, "Inspect provenance", "text-link")}</article>`,
  )}${imports.length === 0 && empty("No history imported into this preview RP.")}`;
}

/**
 * Shared by the sample and the reader. A file with any other format is refused.
 */
const FORMAT = "rerozora-preview-fixture-v1";
/**
 * In bytes, 1,048,576. A file of exactly this size is still accepted.
 */
const LARGEST = 1024 * 1024;

/**
 * Has to pass `readFixture`: each record needs an `id` and a `content` that are strings. The
 * `role` isn't checked.
 */
const SAMPLE = {
  format: FORMAT,
  title: "Synthetic RP history",
  records: [{ id: "local-sample", role: "assistant", content: "The conservatory is neutral ground." }],
};

const ACTIONS: Actions = {
  "download-fixture": () => downloadFile("synthetic-history.json", JSON.stringify(SAMPLE, null, 2)),
  "import-file"({ root }) {
    const chooser = root.querySelector<HTMLInputElement>("#import-file");
    if (!chooser) return;
    // Browsers report no change when the same file is chosen twice, so the old choice is cleared
    // first.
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

const FILES: FileInputs = {
  async "import-file"(app, file) {
    // The size is checked before the content is read, so a huge file is never loaded or parsed.
    if (file.size > LARGEST) throw new Error("Use a synthetic fixture under 1 MB.");
    // Text that isn't JSON throws here, and so does a wrong format. Both happen before the model
    // is touched.
    const { title, records } = readFixture(JSON.parse(await file.text()));
    const { model } = app;
    const started = startedHere(app);
    model.data.imports.push({ id: newId(), title, count: records.length, records, at: new Date().toISOString() });
    await model.save();
    started.finish("Synthetic history metadata imported. No automatic facts promoted.");
  },
};

/**
 * Takes all records or none: one record without a string `id` or `content` refuses the whole file.
 */
function readFixture(file: unknown): { title: string; records: Fields[] } {
  // An empty list passes, since `every` holds for no records; it is imported with a count of 0.
  const records = isRecord(file) && file.format === FORMAT && Array.isArray(file.records) ? file.records : null;
  const isWhole = records?.every(
    (record) => isRecord(record) && typeof record.id === "string" && typeof record.content === "string",
  );
  // A list of records already implies that the file is a record. The repeated test lets TypeScript
  // accept `file.title` below.
  if (!isRecord(file) || !records || !isWhole) {
    throw new Error("Only the downloadable synthetic preview fixture format is supported.");
  }
  return { title: textOf(file.title) || "Synthetic import", records };
}

export const imports: Tool = {
  route: "imports",
  title: "Imported RP History",
  subtitle: "Explore the original history imported into this RP.",
  parent: "group/vesk",
  icon: "imported_rp_history",
  screen: importsScreen,
  actions: ACTIONS,
  files: FILES,
};
