import "./waiting-commands.css";
import { icon } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { toast } from "../app/toast";
import type { Action } from "../app/tool";
import { typedWords } from "../hosts/host";
import type { RpCommand } from "../model/story-data";
import type { ConnectedRpModel } from "../model/types";

/** The hidden command that is being written. */
export function commandDraft(app: RpChatApp) {
  const words = typedWords(app, "rp-commands");
  return {
    read: (): string => words.read("custom").text?.[0] ?? "",
    keep: (text: string): void => words.keep("custom", text ? { text: [text] } : {}),
  };
}

/** Those that the next reply is to follow. What is on its way with a request waits no longer. */
const waitingIn = ({ data, controller }: ConnectedRpModel): RpCommand[] =>
  data.commands.filter(({ id }) => !controller.active?.commands?.includes(id));

/** Stands at the composer as long as something waits. */
export function waitingMark({ model }: RpChatApp): Markup | null {
  const { length } = waitingIn(model);
  if (length === 0) return null;
  const words = length === 1 ? "A hidden command waits" : `${length} hidden commands wait`;
  return html`<button type="button" class="waiting-commands" data-key="waiting-commands"
      data-action="take-back-commands" aria-label="${words} for the next reply. Take back" title="Take back">
    ${icon("moon")}
    <span>${words}</span>
    ${icon("close")}
  </button>`;
}

/** Their words stand again where they were written. */
export const takeBackCommands: Action = (app, _args, control) => {
  const { model } = app;
  const waiting = waitingIn(model);
  const draft = commandDraft(app);
  const isByKeyboard = control?.matches(":focus-visible");
  model.data.commands = model.data.commands.filter((command) => !waiting.includes(command));
  draft.keep([draft.read().trim(), ...waiting.map(({ text }) => text)].filter(Boolean).join("\n"));
  app.render();
  if (isByKeyboard) app.root.querySelector<HTMLElement>("#message-input")?.focus();
  toast(app, "Taken back. The words are in RP Commands.");
};
