import "./pending-commands.css";
import { icon } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { toast } from "../app/toast";
import type { Action } from "../app/tool";
import { editorDrafts } from "../hosts/story-connection";
import type { RpCommand } from "../model/story-data";
import type { ConnectedRpModel } from "../model/types";

/** The draft of a hidden command. */
export function commandDraft(app: RpChatApp) {
  const drafts = editorDrafts(app, "rp-commands");
  return {
    read: (): string => drafts.read("custom").text?.[0] ?? "",
    keep: (text: string): void => drafts.keep("custom", text ? { text: [text] } : {}),
  };
}

/** The commands for the next reply, without those that the current request has already taken along. */
const pendingCommands = ({ data, controller }: ConnectedRpModel): RpCommand[] =>
  data.commands.filter(({ id }) => !controller.active?.commands?.includes(id));

/** The button at the composer that shows how many commands wait. Nothing if none does. */
export function pendingCommandsButton({ model }: RpChatApp): Markup | null {
  const { length } = pendingCommands(model);
  if (length === 0) return null;
  const text = length === 1 ? "A hidden command is waiting" : `${length} hidden commands are waiting`;
  return html`<button type="button" class="waiting-commands" data-key="waiting-commands"
      data-action="take-back-commands" aria-label="${text} for the next reply. Take back" title="Take back">
    ${icon("moon")}
    <span>${text}</span>
    ${icon("close")}
  </button>`;
}

/** Puts the waiting commands back into the draft. */
export const takeBackCommands: Action = (app, _args, control) => {
  const { model } = app;
  const waiting = pendingCommands(model);
  const draft = commandDraft(app);
  const isByKeyboard = control?.matches(":focus-visible");
  model.data.commands = model.data.commands.filter((command) => !waiting.includes(command));
  draft.keep([draft.read().trim(), ...waiting.map(({ text }) => text)].filter(Boolean).join("\n"));
  app.render();
  if (isByKeyboard) app.root.querySelector<HTMLElement>("#message-input")?.focus();
  toast(app, "Taken back. You’ll find the text in RP Commands.");
};
