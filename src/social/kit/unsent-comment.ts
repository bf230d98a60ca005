import { unsentText } from "../../backend/typed-text";
import { partner } from "../../kit/publish";
import { typedSince } from "../../kit/unsent-words";

/**
 * What a member writes below a creation waits until it has been posted, on whichever page:
 *
 *   const keepIn = await unsentComment(contentId);
 *   const comment = keepIn(field);   // has the words at once
 *
 * `changed` hears whenever the field has other words, the first ones included.
 */
export async function unsentComment(contentId: string) {
  const unsent = await unsentText(`comment.${contentId}`);
  const before = unsent.read();

  return (field: HTMLTextAreaElement, changed: () => void = () => {}) => {
    function keep(): void {
      if (unsent.keep(field.value)) partner("RerozoraInfrastructure")?.work.markSaved(field);
      changed();
    }
    field.value = before;
    changed();
    field.addEventListener("input", keep);

    return {
      /** As an earlier page has left it: that may have gone before it heard that these words were posted. */
      left: () => (field.value === before ? before.trim() : ""),
      /** Whatever was typed since stays. */
      posted(words: string): void {
        field.value = typedSince(field.value, words);
        keep();
      },
    };
  };
}
