import { unsentText } from "../../backend/typed-text";
import { typedSince } from "../../kit/composer-draft";
import { findPublished } from "../../kit/publish";

/**
 * Keeps a comment that a member is writing until it is posted, even when they open another page:
 *
 *   const keepIn = await unsentComment(contentId);
 *   const comment = keepIn(field);   // fills in the kept text
 *
 * `changed` is called whenever the text in the field changes, even when the kept text is filled in.
 */
export async function unsentComment(contentId: string) {
  const unsent = await unsentText(`comment.${contentId}`);
  const before = unsent.read();

  return (field: HTMLTextAreaElement, changed: () => void = () => {}) => {
    function keep(): void {
      if (unsent.keep(field.value)) findPublished("RerozoraInfrastructure")?.work.markSaved(field);
      changed();
    }
    field.value = before;
    changed();
    field.addEventListener("input", keep);

    return {
      /**
       * The text that an earlier page left, if the member hasn't changed it. That page may have been closed before it
       * knew that the comment was posted.
       */
      leftText: () => (field.value === before ? before.trim() : ""),
      /** Removes the posted text. What was typed since then stays. */
      removePosted(text: string): void {
        field.value = typedSince(field.value, text);
        keep();
      },
    };
  };
}
