import "../../chat-ui/composer.css";
import { joinTexts, typedSince } from "../../kit/composer-draft";
import { isEnterToSend } from "../../kit/enter-key";
import { findPublished } from "../../kit/publish";
import type { ConnectedRpModel } from "../model/types";
import type { Transcript } from "../transcript/transcript";
import type { RpChatApp } from "./app-types";
import { focusMessageField } from "./focus-message-field";

const composerOf = ({ root }: Pick<RpChatApp, "root">) => ({
  text: root.querySelector<HTMLTextAreaElement>("#message-input"),
  send: root.querySelector<HTMLButtonElement>("#composer .send"),
});

/** The part of the draft that the transcript already shows: a message that is being sent, or one without a reply. */
const sentText = ({ controller, unanswered }: ConnectedRpModel) => controller.active?.message || unanswered;

/** What the member has typed and not yet sent. */
function composerText({ model }: RpChatApp): string {
  const { draft } = model.data;
  const sent = sentText(model);
  return sent ? typedSince(draft, sent) : draft;
}

/** Shows the draft in the composer. The caret stays where it was in the text. */
export function updateComposer(app: RpChatApp): void {
  const { text } = composerOf(app);
  const draft = composerText(app);
  if (text && text.value !== draft) {
    const behindCaret = text.value.length - text.selectionEnd;
    text.value = draft;
    text.selectionEnd = Math.max(0, draft.length - behindCaret);
  }
  updateSend(app);
}

export function updateSend(app: RpChatApp): void {
  const { text, send } = composerOf(app);
  if (!text || !send) return;
  const isDisabled = app.model.controller.active !== null || text.value.trim() === "";
  // A disabled button loses the focus, and the next Tab would begin at the top of the page.
  if (isDisabled && send.matches(":focus-visible")) text.focus();
  if (send.disabled !== isDisabled) send.disabled = isDisabled;
  fitHeight(text);
}

/** Keeps every keystroke in this tab, even while a reply is being written. */
export function handleComposerInput(app: RpChatApp, text: string): void {
  const { model } = app;
  const { data } = model;
  const sent = sentText(model);
  const hasSentText = sent && typedSince(data.draft, sent) !== data.draft;
  data.draft = hasSentText ? joinTexts(sent, text) : text;
  updateSend(app);
  model.persist();
}

export function handleComposerKey(app: RpChatApp, event: KeyboardEvent): void {
  if (!isEnterToSend(event)) return;
  event.preventDefault();
  if (!app.model.controller.active) composerOf(app).text?.form?.requestSubmit();
}

export async function sendMessage(app: RpChatApp, transcript: Transcript, message: string): Promise<void> {
  const { model } = app;
  const text = message.trim();
  if (!text || model.controller.active) return;
  // The Send button is disabled until the reply is there, so the focus goes back to the text.
  focusMessageField(app);
  model.data.draft = text;
  if (!(await transcript.follow(model.run("user", text)))) return;
  const { text: field } = composerOf(app);
  if (field && !field.value) findPublished("RerozoraInfrastructure")?.work.markSaved(field);
  await model.save();
}

const growsByItself = (): boolean => CSS.supports("field-sizing", "content");

function fitHeight(text: HTMLTextAreaElement): void {
  if (growsByItself()) return;
  text.style.blockSize = "auto";
  text.style.blockSize = `${text.scrollHeight}px`;
}
