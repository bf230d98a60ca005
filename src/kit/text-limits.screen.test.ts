/*
 * Types, pastes and submits in real fields to check the limits that replace the browser's own. The
 * listeners sit on the document and the window, so they are set up once and outlive each redraw.
 * The counter of saved forms rises only when a submit event gets past them, and it runs on through
 * the whole first test.
 */
import { beforeAll, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, html } from "./html";
import { partOf } from "./part-of";
import { fits, textLimits } from "./text-limits";

beforeAll(textLimits);

test("a text that is too long isn't cut: its field says so, and its form waits until it fits", async () => {
  draw(
    document.body,
    html`<form novalidate><label>Name <input name="name" maxlength="5" value="Seven l"></label>
      <div style="display: flex"><textarea name="story" maxlength="5"></textarea><button>Save</button></div></form>`,
  );
  const form = partOf<HTMLFormElement>(document.body, "form");
  const [name, story] = ["name", "story"].map((each) => partOf<HTMLInputElement>(form, `[name=${each}]`));
  if (!name || !story) throw new Error("Both are there.");
  let saved = 0;
  form.addEventListener("submit", (event) => {
    event.preventDefault();
    saved += 1;
  });
  // Inserts the text as an edit by the user, which fires the input events that the limits listen
  // to. Setting the value from a script would fire none.
  const paste = (field: HTMLInputElement, text: string) => {
    field.focus();
    field.select();
    document.execCommand("insertText", false, text);
    form.requestSubmit();
    return [field.value, form.querySelector(".too-long")?.textContent, saved];
  };
  expect(paste(story, "The whole story")).toEqual(["The whole story", "10 characters too long", 0]);
  // The field shares a flex row with the button, so the message goes below the whole row.
  expect(story.parentElement?.nextElementSibling?.className).toBe("too-long");
  expect(paste(story, "Short")).toEqual(["Short", undefined, 1]);
  // A redraw may set the limit again while the member types.
  story.maxLength = 5;
  await userEvent.keyboard("er");
  expect([story.value, form.querySelector(".too-long")?.textContent]).toEqual(["Shorter", "2 characters too long"]);

  // A screen may trim what is typed, which can make it fit.
  story.addEventListener("input", () => (story.value = story.value.trim()));
  // The space makes "Short " one character too long until this listener trims it. The check on the
  // window runs after that and takes the message away.
  await userEvent.keyboard("{Backspace}{Backspace} ");
  expect([story.value, form.querySelector(".too-long")]).toEqual(["Short", null]);
  await userEvent.keyboard("er");
  story.hidden = true;
  // A hidden field can't take the focus, so a toast reports it. This one has no label and is
  // called "A text".
  form.requestSubmit();
  expect([document.querySelector("[data-too-long]")?.textContent, saved]).toEqual(["A text: 2 characters too long", 1]);
  story.hidden = false;

  // A stored text that is already too long may stay as it is, but can't grow.
  paste(story, "");
  // The stored text has 7 characters, which raises the limit from 5 to 7. Another 7 fit, but 8 are
  // one too many.
  expect(paste(name, "Seven L")).toEqual(["Seven L", undefined, 3]);
  expect(paste(name, "Eight lt")).toEqual(["Eight lt", "1 character too long", 3]);
  name.hidden = true;
  form.requestSubmit();
  expect(document.querySelector("[data-too-long]")?.textContent).toBe("Name: 1 character too long");
  form.reset();
  form.requestSubmit();
  expect(saved).toBe(4);
});

test("a draft that was too long is still too long when its form is drawn again", () => {
  draw(document.body, html`<textarea maxlength="5" data-draft>Too long</textarea>`);
  // As a draft, the text doesn't raise its own limit: 8 characters against 5. Without the mark the
  // limit would be 8, and it would fit.
  expect(fits(partOf(document.body, "textarea"))).toBe(false);
});
