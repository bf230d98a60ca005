import { html } from "../../kit/html";
import { doneButton, openAppDialog } from "./app-dialog";
import type { Action } from "./tool";

/** An action that only shows a text. */
export const showTextAction =
  (title: string, text: string): Action =>
  (app) =>
    openAppDialog(app, title, html`<p>${text}</p>${doneButton()}`);
