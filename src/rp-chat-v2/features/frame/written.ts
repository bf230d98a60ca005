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

/** What an editor says of the words that stand in it. */
export interface Standing {
  /** They were written at an earlier opening. */
  isResumed: boolean;
  /** What the member would replace without having seen it. */
  saved: readonly SavedText[];
  /** That was saved while they wrote. */
  isOvertaken: boolean;
}

/** What the member writes in the open editor. It waits for the editor's next opening, or until it has been saved. */
export interface Written {
  open(editor: string): void;
  /** Types what has waited into the form, which has just been drawn. */
  typeAgain(form: HTMLFormElement): void;
  keep(form: HTMLFormElement): void;
  /** The member doesn't want what stands in the open editor. */
  discard(): void;
  /**
   * What was sent from an editor is saved. Who has left the module and come back may have written on there: that waits.
   */
  saved(editor: string, sent: Typed): void;
  /** The form as its member knows it, if something else was saved under their hands. */
  seen(form: HTMLFormElement): Seen | null;
  standing(): Standing;
  /**
   * Compares the form, as it is drawn by now, with what is said of it. Returns whether there is something else to say.
   */
  compare(form: HTMLFormElement): boolean;
}

export function writtenIn(words: TypedWords): Written {
  let editor = "";
  let begun: Typed = {};
  let isResumed = false;
  let saved: readonly SavedText[] = [];
  /** The editors under whose hands something else was saved: it is seen at once when they open again. */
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
