import "../composer.css";
import { isEnterToSend } from "../../kit/enter-key";
import { elementOf } from "../../kit/html";
import { keepKeyboard } from "../../kit/keyboard-room";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import { partOf } from "../../kit/part-of";
import { messageOf } from "../../kit/read";
import { rpComposerHTML } from "../ui-components";
import { notice } from "./notice";

export interface ComposerOptions {
  root: Element;
  placeholder: string;
  /** Sends the text, which leaves the field once that has worked. If it fails, the member is told why. */
  onSend(text: string): unknown;
  /** The text that is in the field at first. */
  draft?: string;
  /** Called at each change, with `isTyped` if the member made it. Returns true if the text is stored elsewhere. */
  onDraft?(text: string, isTyped: boolean): boolean;
  /** Adds a button for attachments, which is disabled until there are any. */
  commands?: boolean;
}

export interface Composer {
  focus(): void;
  dispose(): void;
}

const MAX_LENGTH = 4000;
const MAX_HEIGHT = 150;

export function mountRpComposer(options: ComposerOptions): Composer {
  const { root, placeholder, onSend, draft = "", onDraft, commands = true } = options;
  const form = elementOf<HTMLFormElement>(rpComposerHTML({ placeholder, label: "Message", draft, commands }));
  const field = partOf<HTMLTextAreaElement>(form, "textarea");
  const send = partOf<HTMLButtonElement>(form, '[type="submit"]');
  field.maxLength = MAX_LENGTH;
  field.dataset.draft = "";
  const attach = form.querySelector<HTMLButtonElement>('[data-action="commands"]');
  if (attach) {
    attach.disabled = true;
    attach.ariaLabel = "Text-only messages; attachments are unavailable";
  }
  let isBusy = false;
  let isDisposed = false;

  function update(isTyped: boolean): void {
    send.disabled = isBusy || field.value.trim() === "";
    field.style.blockSize = "auto";
    // The height of the text and of the border. It is 0 until the field is on the page.
    const height = field.scrollHeight && field.scrollHeight + field.offsetHeight - field.clientHeight;
    if (height) field.style.blockSize = `${Math.min(MAX_HEIGHT, height)}px`;
    if (onDraft?.(field.value, isTyped)) markFieldsSaved(form);
  }

  async function submit(): Promise<void> {
    const given = field.value;
    if (!given.trim() || isBusy) return;
    isBusy = true;
    send.disabled = true;
    try {
      await onSend(given.trim());
      // The member may have typed more in the meantime, which stays.
      if (!isDisposed && field.value.startsWith(given)) field.value = field.value.slice(given.length).trimStart();
    } catch (failure) {
      if (!isDisposed) notice(messageOf(failure, "Message could not be sent."));
    } finally {
      isBusy = false;
      if (!isDisposed) update(false);
    }
  }

  field.addEventListener("input", () => update(true));
  field.addEventListener("keydown", (event) => {
    if (!isEnterToSend(event)) return;
    event.preventDefault();
    form.requestSubmit();
  });
  keepKeyboard(form, '[type="submit"]');
  form.addEventListener("submit", (event) => {
    event.preventDefault();
    void submit();
  });
  root.append(form);
  update(false);
  return {
    focus() {
      field.focus();
      field.setSelectionRange(field.value.length, field.value.length);
    },
    dispose() {
      isDisposed = true;
      form.remove();
    },
  };
}
