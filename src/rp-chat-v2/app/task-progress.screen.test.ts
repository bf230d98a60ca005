/*
 * Opens a tool's form and then the chat in a real browser, at the size of a phone and of a desk,
 * while the progress panel shows one running and one failed task. It measures that the last
 * element of each ends above the panel.
 */
import "../../page/look.css";
import { expect, test } from "vitest";
import { page } from "vitest/browser";
import { progressPanel } from "../../backend/progress/panel";
import { openTestApp } from "./test-app";

test.each([
  ["phone", 390, 844],
  ["desk", 1280, 800],
])(
  "on a %s, the progress of an autofill covers nothing that can't be scrolled out from under it",
  async (_, width, height) => {
    await page.viewport(width, height);
    document.body.classList.add("rp-chat-page");
    // Each text is a word repeated 800 times, which gives the transcript plenty to scroll.
    const messages = ["Say", "Told"].map((content, at) => ({
      id: `${at}`,
      role: at === 0 ? "user" : "assistant",
      content: `${content} `.repeat(800),
      ...(at > 0 && { parent_message_id: "0", is_selected: true }),
    }));
    const { app, find } = await openTestApp({}, messages);
    progressPanel();
    app.navigate("timeline/new");
    window.RerozoraProgress?.start("memories");
    window.RerozoraProgress?.start("dates").fail(
      "Somebody else is having it filled right now, so that it has to wait.",
    );
    // A missing panel counts as 0, the top of the window, so it can't pass for one that leaves
    // room.
    const panelTop = () => document.querySelector("#rerozora-task-progress")?.getBoundingClientRect().top ?? 0;
    const bottomOf = (selector: string) => find(selector).getBoundingClientRect().bottom;
    await expect
      .poll(() => {
        // Scrolled again on each try, since the page may have grown. The browser stops at the end.
        find(".page-content").scrollTop = 9999;
        return panelTop() - bottomOf("[type=submit]");
      })
      .toBeGreaterThan(0);
    app.navigate("chat");
    expect(panelTop() - bottomOf(".transcript > :last-child")).toBeGreaterThan(0);
    // Both sizes share one body, so the class must not stay behind.
    document.body.className = "";
  },
);
