import { causeOf } from "../../kit/reason";
import { limitOf } from "../../kit/text-limits";
import type { Transcript } from "../transcript/transcript";
import type { RpChatApp } from "./app-types";
import { handleComposerInput, handleComposerKey, sendMessage } from "./composer";
import { type Field, isField, valuesOf } from "./form-values";
import { saveFormDraft, saveToolForm, submitOnce } from "./forms";
import { listView } from "./list-views";
import { isInModule } from "./modules";
import { toast } from "./toast";

/** Handles everything that members type, choose and submit below the root. */
export function listenForTyping(app: RpChatApp, transcript: Transcript, signal: AbortSignal): void {
  const { root, state } = app;

  async function handleSubmit(form: HTMLFormElement): Promise<void> {
    if (form.id === "composer") return sendMessage(app, transcript, valuesOf(form).message ?? "");
    if (form.id === "dialog-form") return state.dialog?.(valuesOf(form));
    return saveToolForm(app, form);
  }

  function handleInput(field: Field): void {
    if (field.id === "message-input") {
      handleComposerInput(app, field.value);
      transcript.updateError();
    } else if (field.name === "search") {
      state.query = field.value;
      listView(app, state.route).keep({ query: field.value });
      app.render();
    } else if (field.form && field.form.id !== "dialog-form") {
      saveFormDraft(app, field.form);
      // A choice may bring more fields, and a screen may count the characters that are left.
      if (field instanceof HTMLSelectElement || limitOf(field) < Number.POSITIVE_INFINITY) app.render();
    }
  }

  async function handleFile(chooser: HTMLInputElement): Promise<void> {
    const file = chooser.files?.[0];
    // Without this, choosing the same file again after a failure would do nothing.
    chooser.value = "";
    if (!file) return;
    const label = chooser.closest("label");
    label?.setAttribute("aria-busy", "true");
    try {
      await app.tools.file(chooser.id)?.(app, file);
    } finally {
      label?.removeAttribute("aria-busy");
    }
  }

  // After a Tab the browser only scrolls to the line with the caret. The rest of the field may be under the Save bar.
  root.addEventListener(
    "keyup",
    ({ key, target }) => {
      if (key === "Tab" && isField(target)) target.scrollIntoView({ block: "nearest" });
    },
    { signal },
  );
  root.addEventListener(
    "input",
    (event) => {
      if (isField(event.target) && !isInModule(event)) handleInput(event.target);
    },
    { signal },
  );
  root.addEventListener(
    "keydown",
    (event) => {
      if (event.target instanceof Element && event.target.id === "message-input") handleComposerKey(app, event);
    },
    { signal },
  );
  root.addEventListener(
    "submit",
    (event) => {
      if (isInModule(event)) return;
      event.preventDefault();
      const form = event.target;
      if (form instanceof HTMLFormElement) void submitOnce(app, form, () => handleSubmit(form));
    },
    { signal },
  );
  root.addEventListener(
    "change",
    (event) => {
      const { target } = event;
      if (!(target instanceof HTMLInputElement) || target.type !== "file" || isInModule(event)) return;
      handleFile(target).catch((failure: unknown) => toast(app, causeOf(failure, "This file could not be used.")));
    },
    { signal },
  );
}
