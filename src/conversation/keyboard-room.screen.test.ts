import { expect, test } from "vitest";
import { elementOf, html } from "../kit/html";
import { keyboardRoom } from "./keyboard-room";

test("a long form stays where its member writes when a phone's keyboard opens", () => {
  const form = elementOf(html`<div style="block-size: 300vh"></div>`);
  document.body.append(form);
  const stop = keyboardRoom();
  window.scrollTo(0, 200);
  window.visualViewport?.dispatchEvent(new Event("resize"));
  expect(window.scrollY).toBe(200);
  stop();
  form.remove();
});
