import { sameJson } from "../../../kit/json";
import {
  begunIn,
  type SavedText,
  type Seen,
  savedUnder,
  seenIn,
  type Typed,
  type TypedWords,
  typeAgain,
  typedIn,
} from "./typed";

/** What an editor tells the member about the text in it. */
export interface Standing {
  /** The text was typed when the editor was open before. */
  isResumed: boolean;
  /** The saved texts that the member would replace without having seen them. */
  saved: readonly SavedText[];
  /** Those texts were saved while the member was typing. */
  isOvertaken: boolean;
}

/** What the member types into the open editor. It is kept until it has been saved, also when the editor is closed. */
export interface Written {
  open(editor: string): void;
  /** Puts the kept text back into the form, which has just been drawn. */
  typeAgain(form: HTMLFormElement): void;
  keep(form: HTMLFormElement): void;
  /** The member has discarded the text in the open editor. */
  discard(): void;
  /** Call this when `sent` has been saved. Text that the member has typed in that editor since then is kept. */
  saved(editor: string, sent: Typed): void;
  /** The form as the member has seen it, if something else was saved in the meantime. */
  seen(form: HTMLFormElement): Seen | null;
  standing(): Standing;
  /** Finds out what there is to say about the form as it is drawn now. Returns whether that has changed. */
  compare(form: HTMLFormElement): boolean;
}

export function writtenIn(words: TypedWords): Written {
  let editor = "";
  let begun: Typed = {};
  let isResumed = false;
  let saved: readonly SavedText[] = [];
  /** The editors in which something else was saved during the typing. They show that at once when they open again. */
  const overtaken = new Set<string>();
  return {
    open(opened) {
      editor = opened;
      isResumed = Object.keys(words.read(opened)).length > 0;
      saved = [];
    },
    typeAgain(form) {
      typeAgain(form, words.read(editor));
      begun = begunIn(form, {});
    },
    keep(form) {
      words.keep(editor, typedIn(form));
      begun = begunIn(form, begun);
    },
    discard() {
      words.keep(editor, {});
      overtaken.delete(editor);
      begun = {};
      isResumed = false;
    },
    saved(done, sent) {
      const since = Object.entries(words.read(done)).filter(([name, said]) => !sameJson(said, sent[name]));
      words.keep(done, Object.fromEntries(since));
      overtaken.delete(done);
    },
    seen: (form) => seenIn(form, begun),
    standing: () => ({ isResumed, saved, isOvertaken: overtaken.has(editor) }),
    compare(form) {
      const replaced = isResumed ? typedIn(form) : seenIn(form, begun)?.typed;
      const texts = replaced ? savedUnder(form, replaced) : [];
      if (sameJson(texts, saved)) return false;
      saved = texts;
      if (!isResumed && texts.length > 0) overtaken.add(editor);
      return true;
    },
  };
}
