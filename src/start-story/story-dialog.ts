import { closeMark } from "../kit/control-art";
import { type Dialog, openDialog } from "../kit/dialog";
import { html, type Markup } from "../kit/html";
import { actionButton } from "./action-button";
import "./story-dialog.css";

/** The dialog that the library's pages use: a title, a Close button and the given content. */
export function openStoryDialog(title: string, body: Markup, className = ""): Dialog {
  return openDialog({
    label: title,
    className: `dialog story-dialog ${className}`.trim(),
    body: html`
      <h2>${title}</h2>
      ${actionButton("Close", closeMark(), { "data-close": true, "aria-label": "Close dialog" })}
      ${body}
    `,
  });
}
