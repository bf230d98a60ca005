import { reasonOf } from "../../kit/reason";
import { FILE_INPUTS } from "../actions/files";
import type { Transcript } from "../transcript/transcript";
import type { RpChatApp } from "./app-types";
import { keyInComposer, sendMessage, typedInComposer } from "./composer";
import { type Field, isField, keepFormDraft, saveToolForm, submitOnce, valuesOf } from "./forms";
import { toast } from "./toast";

/** Everything that members type, choose and submit below the root. */
export function listenForTyping(app: RpChatApp, transcript: Transcript, signal: AbortSignal): void {
  const { root, state } = app;

  async function submitted(form: HTMLFormElement): Promise<void> {
    if (form.id === "composer") return sendMessage(app, transcript, valuesOf(form).message ?? "");
    if (form.id === "dialog-form") return state.dialog?.(valuesOf(form));
    return saveToolForm(app, form);
  }

  function typed(field: Field): void {
    if (field.id === "message-input") {
      typedInComposer(app, field.value);
    } else if (field.name === "search") {
      state.query = field.value;
      app.render();
    } else if (field.form && field.form.id !== "dialog-form") {
      keepFormDraft(app, field.form);
    }
  }

  async function chosen({ id, files }: HTMLInputElement): Promise<void> {
    const file = files?.[0];
    if (file && Object.hasOwn(FILE_INPUTS, id)) await FILE_INPUTS[id]?.(app, file);
  }

  root.addEventListener(
    "input",
    ({ target }) => {
      if (isField(target)) typed(target);
    },
    { signal },
  );
  root.addEventListener(
    "keydown",
    (event) => {
      if (event.target instanceof Element && event.target.id === "message-input") keyInComposer(app, event);
    },
    { signal },
  );
  root.addEventListener(
    "submit",
    (event) => {
      event.preventDefault();
      const form = event.target;
      if (form instanceof HTMLFormElement) void submitOnce(app, form, () => submitted(form));
    },
    { signal },
  );
  root.addEventListener(
    "change",
    ({ target }) => {
      if (!(target instanceof HTMLInputElement) || target.type !== "file") return;
      chosen(target).catch((failure: unknown) => toast(app, reasonOf(failure, "This file could not be used.")));
    },
    { signal },
  );
}
