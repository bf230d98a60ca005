/*
 * Mounts a list in a strip too narrow for its page buttons and measures which buttons lie inside
 * it, before and after a page is chosen.
 */
import { afterEach, expect, it } from "vitest";
import { mountKnowledgeTheories } from "../knowledge/knowledge";

afterEach(() => document.body.replaceChildren());

it("every page has a button; that of the current page is in sight until the member scrolls on", () => {
  const element = document.body.appendChild(document.createElement("div"));
  element.style.inlineSize = "10rem";
  // 150 entries make the 30 buttons expected below, so there are five to a page.
  const entries = Array.from({ length: 150 }, (_, at) => ({ id: at + 1, title: `Entry ${at}` }));
  const module = mountKnowledgeTheories(element, { entries });
  const strip = element.querySelector(".module-pages") as HTMLElement;
  const isInSight = (number: number) => {
    const [button, room] = [strip.children[number - 1], strip].map((each) => each?.getBoundingClientRect());
    return button && room && button.left >= room.left && button.right <= room.right;
  };
  expect([strip.childElementCount, isInSight(1), isInSight(20)]).toEqual([30, true, false]);
  element.querySelector<HTMLElement>("[data-page='20']")?.click();
  expect([isInSight(1), isInSight(20)]).toEqual([false, true]);
  // Stands for the member scrolling back. The update draws page 20 as current again, but
  // `showCurrentPage` skips a button that it has already scrolled to.
  strip.scrollLeft = 0;
  module.updateData({ entries });
  expect(isInSight(1)).toBe(true);
});
