/*
 * Checks in a real browser that drawing a place again changes only what the markup changes. Each
 * test draws into a fresh section, alters the page as a member or a pass would, draws again, and
 * compares elements and values. The first drawing fills the section, and only later ones exercise
 * the matching.
 */
import { beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, html, type Markup } from "./html";
import { redraw } from "./redraw";

let place: HTMLElement;
beforeEach(() => {
  place = document.createElement("section");
  // The section must be in the document, or its elements couldn't take focus. As it is new,
  // `redraw` remembers no markup for it.
  document.body.replaceChildren(place);
});

const find = <Kind extends HTMLElement = HTMLInputElement>(selector: string) => place.querySelector(selector) as Kind;
const list = (...rows: string[]): Markup =>
  html`<input name="search" value="${rows.length}"><ul>${rows.map((row) => html`<li data-key="${row}"><button>${row}</button></li>`)}</ul>`;
const texts = () => [...place.querySelectorAll("li")].map(({ textContent }) => textContent);

test("rows are added, removed and reordered, and those that stay keep their elements", () => {
  redraw(place, list("a", "b", "c", "d"));
  const [kept, field] = [find("[data-key=c]"), find("input")];
  kept.querySelector("button")?.focus();
  for (const rows of [["b", "c"], ["x", "c", "y"], ["c"], ["d", "c", "b", "a"], []]) {
    redraw(place, list(...rows));
    expect(texts()).toEqual(rows);
    // Holds only for `["c"]`, the third list. By then the button has kept its focus while the rows
    // around it came and went.
    if (rows.indexOf("c") === 0) expect(document.activeElement).toBe(kept.querySelector("button"));
  }
  expect(find("input")).toBe(field);
});

test("a field shows new stored values until the member types; then it keeps the words and their undo", async () => {
  const form = (text: string) =>
    html`<input name="a" value="${text}"><textarea name="b">${text}</textarea><select name="c">${["1", "2"].map(
      (each) => html`<option ${each === text && "selected"}>${each}</option>`,
    )}</select>`;
  const values = () => ["input", "textarea", "select"].map((field) => find(field).value);
  redraw(place, form("1"));
  redraw(place, form("2"));
  expect(values()).toEqual(["2", "2", "2"]);
  await userEvent.type(find("input"), "!");
  // The input's "!2" differs from its default "2", so only the default becomes "1". The two
  // untouched fields follow the markup.
  redraw(place, form("1"));
  expect(values()).toEqual(["!2", "1", "1"]);
  await userEvent.keyboard("{Control>}z{/Control}");
  expect(find("input").value).toBe("2");
});

test("the chosen option stays chosen when other options come and go", () => {
  const select = (...options: string[]) =>
    html`<select>${options.map((each, at) => html`<option ${at === 0 && "selected"}>${each}</option>`)}</select>`;
  redraw(place, select("dusk", "dawn", "noon"));
  find("select").value = "dawn";
  redraw(place, select("dawn", "noon", "night"));
  expect(find("select").value).toBe("dawn");
  // "dawn" came first in the last drawing, so it is now the default as well. The select therefore
  // counts as untouched and follows the new default.
  redraw(place, select("twilight", "dawn", "noon"));
  expect(find("select").value).toBe("twilight");
});

test("what a pass has changed stays, except where the markup itself changes", () => {
  const row = (icon: string, label: string) =>
    html`<p class="row ${label}"><i data-icon="${icon}"></i><select><option>${label}</option></select></p>`;
  redraw(place, row("moon", "one"));
  const picture = document.createElement("img");
  find("i").replaceWith(picture);
  const list = document.createElement("span");
  const select = find("select");
  select.replaceWith(list);
  list.append(select);
  find("p").classList.add("dressed");
  redraw(place, row("moon", "one"));
  expect(find("p").contains(picture)).toBe(true);
  // The icon has to change but is no longer on the page, so all children of the paragraph are
  // drawn anew, without the picture and the span.
  redraw(place, row("sun", "two"));
  // "row one" is removed and "row two" added behind the class that stayed, hence this order.
  expect(find("p").className).toBe("dressed row two");
  expect([find("[data-icon=sun]") !== null, find("select").value]).toEqual([true, "two"]);
  expect(find("p").contains(picture)).toBe(false);
});

test("what other code has drawn into a place stays there", () => {
  const page = (title: string) => html`<h1>${title}</h1><div id="story"></div>`;
  redraw(place, page("One"));
  draw(find("#story"), html`<b>Told</b>`);
  redraw(place, page("Two"));
  expect(place.textContent).toBe("TwoTold");
});
