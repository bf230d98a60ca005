import { html } from "../../kit/html";
import { doneButton, openAppDialog } from "./app-dialog";
import type { Action } from "./tool";

/** For a control that only says something. */
export const says =
  (title: string, text: string): Action =>
  (app) =>
    openAppDialog(app, title, html`<p>${text}</p>${doneButton()}`);
