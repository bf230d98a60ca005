import { savedTextList } from "../../../chat-ui/ui-components";
import { closeMark } from "../../../kit/control-art";
import { attributes, html, type Markup } from "../../../kit/html";
import type { DraftStatus } from "./editor-draft";
import type { FieldValues, SavedText, SeenValues } from "./field-values";

export interface ModuleDialog {
  /** The form's id, for a form that code outside the module looks for. */
  formId?: string;
  /**
   * Names the editor: `edit:` and the record's id. What was typed is kept under this name until the editor opens again.
   * So an editor for a new record needs a name of its own.
   */
  key: string;
  title: string;
  eyebrow?: string;
  text?: string;
  /** Drawn again with the screen, so that unchanged fields follow their record. */
  body(): Markup;
  /** The buttons after "Cancel". */
  actions?(): Markup;
  cancel?: string;
  /**
   * For a question before something that can't be undone. The focus begins on "Cancel", and a press that comes before
   * the question could be read is ignored.
   */
  isDestructive?: boolean;
  /**
   * Called with the values that the member has changed, and with all values of the form. `seen` is there if something
   * else was saved in the meantime. A failure is shown in the dialog.
   */
  submit?(typed: FieldValues, values: FieldValues, seen: SeenValues | null): void | Promise<void>;
}

const RESUMED = html`<p class="unsaved-notice">
  Your unsaved changes are back. <button type="button" class="btn text-link" data-discard>Discard them</button>
</p>`;

const savedTexts = (saved: readonly SavedText[], isOpen: boolean): Markup | false =>
  saved.length > 0 &&
  html`<details class="saved-words" ${attributes({ open: isOpen })}>
    <summary>Saved version</summary>
    ${savedTextList(saved)}
  </details>`;

interface DialogState extends DraftStatus {
  fault: string;
  notice: Markup;
  isAsking: boolean;
  closeLabel?: string;
}

export function dialogMarkup(
  prefix: string,
  dialog: ModuleDialog,
  { fault, notice, isResumed, wasSavedMeanwhile, saved, isAsking, closeLabel = "Close" }: DialogState,
): Markup {
  const { key, formId = `${prefix}-editor`, eyebrow, title, text, cancel = "Cancel" } = dialog;
  const id = `${prefix}-dialog-title`;
  return html`<dialog class="module-dialog" id="${prefix}-modal" data-key="${key}" aria-labelledby="${id}">
    <form id="${formId}" ${attributes({ "data-saving": isAsking && "true" })}>
      <header>
        <div>${eyebrow && html`<span class="eyebrow">${eyebrow}</span>`}<h2 id="${id}">${title}</h2></div>
        <button type="button" class="btn icon-button" data-close aria-label="${closeLabel}">${closeMark()}</button>
      </header>
      ${text && html`<p class="module-dialog-text">${text}</p>`}
      ${isResumed && html`${RESUMED}${savedTexts(saved, wasSavedMeanwhile)}`}
      ${dialog.body()}
      <footer>
        ${!isResumed && fault !== "" && savedTexts(saved, true)}
        <p class="module-fault" id="${prefix}-validation" role="alert" ${fault ? "" : "hidden"}>${fault}</p>
        ${notice}
        <button type="button" class="btn" data-close>${cancel}</button>
        ${dialog.actions?.()}
      </footer>
    </form>
  </dialog>`;
}
