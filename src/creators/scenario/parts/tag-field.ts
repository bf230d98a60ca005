/*
 * Draws the field for discovery tags and keeps the chips below it in step with the scenario. The
 * add button, the Enter key and the caller's `takeTyped` share one way of adding, so the same
 * checks hold for each. `tagEntry` has to be on the page before `tagField` is called, as that
 * looks up its elements at once.
 */
import { fieldIcon } from "../../../chrome/icons/field-icons";
import { isEnter } from "../../../kit/enter-key";
import { attributes, draw, html, type Markup } from "../../../kit/html";
import { partOf } from "../../../kit/part-of";
import { fits } from "../../../kit/text-limits";
import { onAction } from "../../shared/controls";
import { mark } from "../panels";
import type { StepTools } from "../step-page";
import { hasTag, MAX_TAG_LENGTH, MAX_TAGS, readTag } from "../tags";

/** The tags by which a scenario is found. They are added one at a time, and each can be removed. */
export const tagEntry = (): Markup => html`
  <div class="step-field">
    <label for="tag">${fieldIcon("Discovery Tags")}Discovery Tags${mark("optional")}</label>
    <div class="tag-entry">
      <input type="text" id="tag" maxlength="${MAX_TAG_LENGTH}" placeholder="Add a tag…" autocomplete="off"
        enterkeyhint="done">
      <button type="button" class="button quiet" id="add-tag" aria-label="Add tag">+ Add</button>
    </div>
    <div class="spbi-tags" id="tags"></div>
  </div>`;

interface TagField {
  show(): void;
  /**
   * Adds the tag that is still in the field when the member goes on. Returns false, and leaves it there, when it can't.
   */
  takeTyped(): boolean;
}

export function tagField(root: HTMLElement, { now, change, page }: StepTools): TagField {
  const input = partOf<HTMLInputElement>(root, "#tag");
  const list = partOf(root, "#tags");
  const show = () =>
    draw(
      list,
      html`${now().tags.map(
        (tag) =>
          html`<span class="chip">
            #${tag}
            <button type="button" ${attributes({ "data-untag": tag, "aria-label": `Remove tag ${tag}` })}>×</button>
          </span>`,
      )}`,
    );
  // Stores before drawing, because `show` reads the tags from the scenario.
  const put = (tags: readonly string[]) => {
    change(new Map([["tags", tags]]));
    show();
  };

  function takeTyped(): boolean {
    const { tags } = now();
    const tag = readTag(input.value);
    // Nothing to add counts as success, so an empty field doesn't hold the member back.
    if (!tag) return true;
    if (!fits(input)) return false;
    // Checked before duplicates, so with a full list even a tag that is already there gets the
    // message.
    if (tags.length >= MAX_TAGS) {
      page.explain("Tag limit reached", "A scenario can have up to 12 discovery tags.");
      return false;
    }
    // A duplicate isn't added again, but the field is still emptied and the result is true.
    if (!hasTag(tags, tag)) put([...tags, tag]);
    input.value = "";
    return true;
  }
  // After a success the cursor returns to the field, ready for the next tag.
  const add = () => {
    if (takeTyped()) input.focus();
  };
  partOf(root, "#add-tag").addEventListener("click", add);
  input.addEventListener("keydown", (event) => {
    if (!isEnter(event)) return;
    // Enter would otherwise submit a form around the field.
    event.preventDefault();
    add();
  });
  // Listens on the list, because the buttons themselves are replaced at every drawing. Nothing
  // aborts this signal, so the listener lasts as long as the list.
  onAction(list, new AbortController().signal, "data-untag", (gone) => {
    put(now().tags.filter((tag) => tag !== gone));
    // The pressed button is gone after the drawing, so the focus needs a new place.
    input.focus();
  });
  show();
  return { show, takeTyped };
}
