import { sameJson } from "../../../kit/json";
import {
  changedValuesIn,
  type EditorDrafts,
  type FieldValues,
  overwrittenTexts,
  restoreValues,
  type SavedText,
  type SeenValues,
  seenValuesIn,
  valuesBeforeTyping,
} from "./field-values";

/** What an editor tells the member about the text in it. */
export interface DraftStatus {
  /** The text was typed when the editor was open before. */
  isResumed: boolean;
  /** The saved texts that the member would replace without having seen them. */
  saved: readonly SavedText[];
  /** Those texts were saved while the member was typing. */
  wasSavedMeanwhile: boolean;
}

/** What the member types into the open editor. It is kept until it has been saved, even when the editor is closed. */
export interface EditorDraft {
  open(editor: string): void;
  /** Puts the kept text back into the form, which has just been drawn. */
  restore(form: HTMLFormElement): void;
  keep(form: HTMLFormElement): void;
  /** The member has discarded the text in the open editor. */
  discard(): void;
  /** Call this when `sent` has been saved. Text that the member has typed in that editor since then is kept. */
  saved(editor: string, sent: FieldValues): void;
  /** The form as the member has seen it, if something else was saved in the meantime. */
  seen(form: HTMLFormElement): SeenValues | null;
  status(): DraftStatus;
  /** Finds out what there is to say about the form as it is drawn now. Returns whether that has changed. */
  compare(form: HTMLFormElement): boolean;
}

export function editorDraft(drafts: EditorDrafts): EditorDraft {
  let editor = "";
  let beforeTyping: FieldValues = {};
  let isResumed = false;
  let saved: readonly SavedText[] = [];
  /** The editors in which something else was saved during the typing. They show that at once when they open again. */
  const overtaken = new Set<string>();
  return {
    open(opened) {
      editor = opened;
      isResumed = Object.keys(drafts.read(opened)).length > 0;
      saved = [];
    },
    restore(form) {
      restoreValues(form, drafts.read(editor));
      beforeTyping = valuesBeforeTyping(form, {});
    },
    keep(form) {
      drafts.keep(editor, changedValuesIn(form));
      beforeTyping = valuesBeforeTyping(form, beforeTyping);
    },
    discard() {
      drafts.keep(editor, {});
      overtaken.delete(editor);
      beforeTyping = {};
      isResumed = false;
    },
    saved(done, sent) {
      const since = Object.entries(drafts.read(done)).filter(([name, values]) => !sameJson(values, sent[name]));
      drafts.keep(done, Object.fromEntries(since));
      overtaken.delete(done);
    },
    seen: (form) => seenValuesIn(form, beforeTyping),
    status: () => ({ isResumed, saved, wasSavedMeanwhile: overtaken.has(editor) }),
    compare(form) {
      const replaced = isResumed ? changedValuesIn(form) : seenValuesIn(form, beforeTyping)?.typed;
      const texts = replaced ? overwrittenTexts(form, replaced) : [];
      if (sameJson(texts, saved)) return false;
      saved = texts;
      if (!isResumed && texts.length > 0) overtaken.add(editor);
      return true;
    },
  };
}
