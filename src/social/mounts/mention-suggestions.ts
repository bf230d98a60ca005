/*
 * Offers matching handles as buttons while a mention is being typed and writes the chosen one into
 * the field. Both listeners work from the text before the caret: on input it decides what to
 * search for, and on a click which characters to replace.
 */
import { closestTo } from "../../kit/closest-to";
import { draw, html } from "../../kit/html";
import { latest } from "../../kit/latest";
import type { RerozoraSocialApi } from "../transport/social-api";
import { typedMention } from "./parse-mentions";

/** Suggests members whose handle starts with what is being typed. */
export function suggestMentions(field: HTMLTextAreaElement, place: HTMLElement, api: RerozoraSocialApi): void {
  const inputs = latest();
  const beforeCaret = () => field.value.slice(0, field.selectionStart);

  field.addEventListener("input", async () => {
    const current = inputs.start();
    place.replaceChildren();
    const typed = typedMention(beforeCaret());
    if (!typed) return;
    const found = await api.suggestHandles(typed).catch(() => []);
    // An answer that was overtaken by further typing must not draw its handles over the newer
    // state.
    if (!current()) return;
    draw(
      place,
      html`${found.map(
        ({ handle }) => html`<button type="button" class="chip" data-mention="${handle}">@${handle}</button>`,
      )}`,
    );
  });
  place.addEventListener("click", (event) => {
    const handle = closestTo(event, "[data-mention]")?.dataset.mention;
    const typed = typedMention(beforeCaret());
    if (!handle || !typed) return;
    const caret = field.selectionStart;
    field.setRangeText(`@${handle} `, caret - typed.length - 1, caret, "end");
    field.focus();
    // Changing the text from code fires no input event. This one lets listeners see the new text,
    // and since it now ends in a space before the caret, the suggestions are emptied.
    field.dispatchEvent(new Event("input", { bubbles: true }));
  });
}
