/*
 * Shows the usual advanced settings with labels that mark them as local, filled from the open
 * story's settings.
 */
import { note } from "../../../chat-ui/ui-components";
import { html } from "../../../kit/html";
import { fields, toolForm } from "../../app/form-fields";
import type { Tool } from "../../app/tool";
import { SAMPLING, sampling } from "../../tools/sampling";

/**
 * Rows without a name pass through unchanged. The others are copied, so the shared SAMPLING list
 * keeps its own labels.
 */
const ROWS = SAMPLING.map((row) => ("name" in row ? { ...row, label: `${row.label} · local fixture setting` } : row));

export const localSampling: Tool = {
  ...sampling,
  screen: ({ model }) =>
    toolForm(
      "advanced",
      html`
        ${fields(ROWS, model.data.settings)}
        ${note(
          "Preview values are saved locally. Production-supported bounds and settings require backend capability discovery; these controls do not connect to a model.",
        )}
      `,
    ),
};
