/*
 * Builds a dialog's row of buttons, and a ready-made row whose single button closes the dialog.
 */
import "./dialog-actions.css";
import { html, type Markup, type MarkupValue } from "../../kit/html";
import { btn } from "../ui-components";

export const dialogActions = (...buttons: MarkupValue[]): Markup => html`<div class="dialog-actions">${buttons}</div>`;

/** For dialogs that only say something. */
export const doneButton = (label = "Done"): Markup => dialogActions(btn("close-dialog", label, "primary"));
