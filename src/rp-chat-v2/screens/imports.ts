/*
 * Draws the import history of a story: a fixed note, two buttons, one card for each import, and a
 * placeholder when there are none. It only reads the model and returns markup; downloading,
 * importing and inspecting are named as actions on the buttons.
 */
import "../editors/records.css";
import { btn, empty, note } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import { wordOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";
import { identified } from "../model/rows";
import { tools } from "./pieces";

export function importsScreen({ model }: RpChatApp): Markup {
  // Rows pass through identified first because each card puts its row id behind "import-detail:",
  // which is how a press tells which import to open.
  const imports = identified(model.data.imports, "import");
  // The file input is hidden, so the "import-file" button is the visible way in; the input's id
  // and the button's action share that name.
  return html`${note(
    "Local synthetic imports only. Import history metadata is never displayed as a count of generated memories.",
  )}${tools(btn("download-fixture", "Download synthetic fixture"), btn("import-file", "Import preview JSON", "primary"))}<input type="file" id="import-file" accept="application/json,.json" hidden>${imports.map(
    (row) =>
      html`<article class="tile record-card"><h3>${wordOf(row.title)}</h3><p>${wordOf(row.count)} source records · preserved as import metadata</p><small>${wordOf(row.at)}</small>${btn(`import-detail:${wordOf(row.id)}`, "Inspect provenance", "text-link")}</article>`,
  )}${imports.length === 0 && empty("No history imported into this preview RP.")}`;
}
