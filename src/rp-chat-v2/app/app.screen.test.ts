/*
 * Opens the whole app in a page against a scripted backend and checks what a member notices:
 * focus, scrolling, drafts, menus, history and failures. The tests steer the backend through
 * shared variables, which it reads while it answers, so a test can change the story during a
 * running request, as a second device would. Each test gets a fresh story and a newly created app.
 * Page, address and history are shared by all tests, so each one has to leave them tidy. Where the
 * app finishes something later, the expectation polls instead of checking once.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { Backend } from "../../backend/client";
import { cssStoryPicture, storyPicture } from "../../chat-ui/story-picture";
import { workGuard } from "../../infrastructure/work-guard";
import type { Fields } from "../../kit/read";
import { nextFrame } from "../../kit/wait";
import { testBackend, testModel } from "../model/test-model";
import { TOOLS } from "../tools/all";
import type { RpChatApp } from "./app-types";
import { createApp } from "./create-app";
import type { Tool } from "./tool";

const RP = "0b6f4f3e-8f5c-4e0a-9a55-2f8c2c1d7e10";
let app: RpChatApp;
/**
 * The story as the service holds it. A new value reaches the app only when it next asks the
 * backend, which is how the tests imitate writing on another device.
 */
let messages: Fields[];
/**
 * While this is set, replies and procedures fail with this text. Loading the story still works, so
 * the app can fetch the current state after a failure.
 */
let refusal: string | null;
/**
 * Replies and procedures wait for this. A test that needs a request in progress puts in a promise
 * that it resolves itself, or one that never resolves.
 */
let answering: Promise<void>;
/** Which procedures the service was asked for. */
let asked: string[];

/** A story of three exchanges, the last with three saved replies. */
const storyMessages = (): Fields[] =>
  [1, 2, 3].flatMap((turn) => [
    { id: `u${turn}`, role: "user", content: `Say ${turn}` },
    ...(turn < 3 ? ["a"] : ["a", "b", "c"]).map((letter, at) => ({
      id: `${letter}${turn}`,
      role: "assistant",
      content: `Told ${turn}${letter} `.repeat(60),
      parent_message_id: `u${turn}`,
      is_selected: at === 0,
    })),
  ]);

/** A screen whose module gets its content a moment later. */
const late: Tool = {
  route: "late",
  title: "Late",
  screen: {
    module(_app, place) {
      // The page is still short when the app first draws it, so a scroll position such as 900
      // can't be reached until this has run.
      setTimeout(() => {
        place.style.height = "3000px";
      }, 20);
      return { update() {}, destroy() {} };
    },
  },
};

beforeEach(async () => {
  messages = storyMessages();
  refusal = null;
  asked = [];
  answering = Promise.resolve();
  window.RerozoraBackend = testBackend("member", {
    edge: async (name, action) => {
      // Answered before `answering` and `refusal` are looked at, so a load is neither held up nor
      // refused.
      if (action === "get_rp_bundle") return { conversation: { id: RP, title: "The Light" }, messages, state: {} };
      if (name !== "zeduzururizi-chat") throw new Error(refusal ?? "Nobody answers here.");
      await answering;
      // Read after the wait, so a test can still decide the outcome while the request is running.
      if (refusal) throw new Error(refusal);
      // The reply is the last row at the moment of answering. A test that adds a turn must
      // therefore set `messages` before it lets the answer through.
      return { message: { ...messages.at(-1), rp_id: RP, user_id: "member" } };
    },
    rpc: async (name) => {
      // Noted before the wait, so a call that is refused or still pending counts as well.
      asked.push(name);
      await answering;
      if (refusal) throw new Error(refusal);
      return { ok: true };
    },
  }) as Backend;
  // The new address has no hash, so no route from an earlier test is left in it.
  history.replaceState(null, "", `?rp=${RP}`);
  document.body.innerHTML = "";
  const root = document.createElement("div");
  root.id = "app";
  // The long replies don't fit into this height, which gives the transcript something to scroll.
  root.style.height = "600px";
  document.body.append(root);
  app = await createApp(root, { model: testModel(window.RerozoraBackend, RP), tools: [...TOOLS, late] });
});
afterEach(async () => {
  // The browser takes a moment to go back.
  if (location.hash && app.state.route === "chat") {
    // The chat has no hash. If one is left although the route is already `chat`, the step back is
    // still under way, and its event would otherwise reach the next test's app.
    await new Promise((arrived) => window.addEventListener("popstate", arrived, { once: true }));
  }
  app.destroy();
  // The long press tests switch to fake timers. Doing this here also covers a test that fails
  // halfway.
  vi.useRealTimers();
  history.replaceState(null, "", location.pathname);
});

const all = (selector: string) => [...app.root.querySelectorAll<HTMLElement>(selector)];
function one<Kind extends HTMLElement = HTMLElement>(selector: string): Kind {
  const found = app.root.querySelector<Kind>(selector);
  if (!found) throw new Error(`Nothing matches ${selector}.`);
  return found;
}
const menu = () => all(".message-options-popup[open] .action-list .btn").map(({ textContent }) => textContent);

test("moving between saved replies redraws only the latest one and keeps the focus on the arrows", () => {
  const before = all(".transcript > *");
  const next = () => one<HTMLButtonElement>('[data-action="next"]');
  next().focus();
  next().click();
  expect(one(".variant-place").textContent).toBe("2 / 3");
  expect(document.activeElement).toBe(next());
  next().click();
  // Two steps lead from 1 / 3 to 3 / 3, where there is no next reply. A disabled button can't keep
  // the focus, so it has to move to the other arrow.
  expect(next().disabled).toBe(true);
  expect(document.activeElement).toBe(one('[data-action="prev"]'));
  // Had a message been replaced instead of updated, the old element in `before` would still show
  // an earlier place and the lists would differ.
  expect(all(".transcript > *")).toEqual(before);
});

test("the story opens at its end, and returns from a tool to where it was scrolled", () => {
  const transcript = () => one(".transcript");
  expect(transcript().scrollTop).toBeGreaterThan(transcript().scrollHeight - transcript().clientHeight - 5);
  // Neither the top nor the end, so a position that was merely reset can't pass for one that was
  // restored.
  transcript().scrollTop = 120;
  app.navigate("scene");
  expect([location.hash, document.activeElement?.textContent]).toEqual(["#/scene", "Scenario & Current Scene"]);
  app.navigate("chat");
  expect(transcript().scrollTop).toBe(120);
});

test("Back returns to a tool where it was scrolled, and skips tools that were closed", async () => {
  const content = () => one(".page-content");
  const back = async (to: string) => {
    history.back();
    await expect.poll(() => app.state.route).toBe(to);
  };
  app.navigate("control");
  app.navigate("late");
  // The browser limits `scrollTop` to the height there is, so 900 can only be set once the late
  // content has arrived.
  await expect.poll(() => content().scrollHeight).toBeGreaterThan(2500);
  content().scrollTop = 900;
  app.navigate("scene");
  expect(content().scrollTop).toBe(0);
  await back("late");
  // The module is built anew and is short again at first, so the position is reached a moment
  // after the route.
  await expect.poll(() => content().scrollTop).toBe(900);

  app.navigate("bible");
  app.navigate("bible/2");
  app.navigate("bible/3");
  // One step leads from `bible/3` straight to `bible`, past `bible/2`.
  await back("bible");
  app.navigate("chat");
  app.navigate("cast");
  // Going to the chat steps back in the browser's history, which takes a moment. The address of
  // the next tool appears after that.
  await expect.poll(() => location.hash).toBe("#/cast");
  // The step leads to the chat and not to `bible`, which was closed before `cast` opened.
  await back("chat");
  expect([location.hash, document.title]).toEqual(["", "The Light · ZeduzuruRizi"]);
});

test("the latest line stays above the composer when a keyboard opens or a font loads late", async () => {
  // Makes the first message taller after the story was scrolled to its end, as a late font would.
  // The smaller root below stands for the open keyboard.
  one(".bubble").style.minHeight = "700px";
  app.root.style.height = "380px";
  const foot = () => all(".bubble").at(-1)?.getBoundingClientRect().bottom ?? 0;
  await expect.poll(() => foot() <= one("#composer").getBoundingClientRect().top).toBe(true);
  expect(one("#composer").getBoundingClientRect().bottom).toBeLessThan(381);
  app.root.style.height = "600px";
  await expect.poll(() => one(".transcript").clientHeight).toBeGreaterThan(350);
  const { scrollTop, scrollHeight, clientHeight } = one(".transcript");
  expect(scrollHeight - scrollTop - clientHeight).toBeLessThan(5);
});

test("a redraw keeps the caret in the message field, and a failed reply puts the message back there", async () => {
  const text = () => one<HTMLTextAreaElement>("#message-input");
  text().focus();
  text().value = "Hello there";
  text().dispatchEvent(new InputEvent("input", { bubbles: true }));
  // In the middle of the text, because a caret at the end would also be there if the text had
  // simply been set again.
  text().setSelectionRange(5, 5);
  app.render();
  expect([document.activeElement, text().selectionStart]).toEqual([text(), 5]);

  refusal = "The storyteller rests.";
  text().dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true, cancelable: true }));
  // Checked without waiting: the message moves from the field into the transcript before the
  // service has answered.
  expect([text().value, all(".user-bubble .prose").at(-1)?.textContent]).toEqual(["", "Hello there"]);
  text().value = "And then";
  text().dispatchEvent(new InputEvent("input", { bubbles: true }));
  await expect.poll(() => one("#generation-error").textContent).toContain("The storyteller rests. Retry");
  // While the message was being sent, the field showed only what was typed after it. The failure
  // ends that, so the whole draft appears: the sent text, an empty line and the addition.
  expect(text().value).toBe("Hello there\n\nAnd then");
  expect(all("[data-next-typing]")).toEqual([]);
});

test("a screen reader announces a new message and its reply once, and no older ones", async () => {
  const received: string[] = [];
  const observer = new MutationObserver((changes) => {
    for (const { addedNodes, target, type } of changes) {
      // A change of text adds no nodes, so the changed text node itself counts as what is read
      // out.
      const added = type === "characterData" ? [target] : [...addedNodes];
      if (!target.parentElement?.closest('[aria-live="off"]'))
        received.push(...added.map((node) => node.textContent ?? ""));
    }
  });
  observer.observe(one(".transcript"), { childList: true, subtree: true, characterData: true });
  let reply = () => {};
  answering = new Promise((done) => {
    reply = done;
  });
  const sent = app.model.run("user", "Say 4");
  // Gives the app time to draw the sent message before the reply comes, so that both arrive as
  // separate changes.
  await nextFrame();
  // The sent message now comes back as a saved row with an id. It must not be announced a second
  // time because of that.
  messages = [
    ...storyMessages(),
    { id: "u4", role: "user", content: "Say 4" },
    { id: "a4", role: "assistant", content: "Told at last.", parent_message_id: "u4" },
  ];
  reply();
  await sent;
  await expect.poll(() => all(".ai-bubble .prose").at(-1)?.textContent).toBe("Told at last.");
  await nextFrame();
  observer.disconnect();
  // Splitting yields one piece more than there are matches: a single "Say 4" makes two pieces, so
  // the count is 1.
  const times = (words: string) => received.join(" ").split(words).length - 1;
  expect([times("Say 4"), times("Told at last."), times("Told 3")]).toEqual([1, 1, 0]);
});

test("a message without a reply offers to generate one", async () => {
  messages = [...storyMessages().slice(0, 2), { id: "u2", role: "user", content: "Anybody?" }];
  await app.model.refresh();
  expect(all(".bubble").at(-1)?.textContent).toContain("Generate a fresh reply for the current prompt.");
  expect(all(".reply-action").map((button) => button.matches(":disabled"))).toEqual([true, false]);

  // Never resolves, so the reply stays in progress until the test ends.
  answering = new Promise(() => {});
  one('[data-action="regenerate"]').click();
  await expect.poll(() => all(".transcript > :last-child .typing, .transcript .muted")).toHaveLength(1);
  expect(all(".user-bubble .prose").at(-1)?.textContent).toBe("Anybody?");
});

test("a turn shows no typing dots or buttons once another device has continued the story", async () => {
  const answered = storyMessages().slice(0, 2);
  const elsewhere = [
    { id: "u3", role: "user", content: "From my phone" },
    { id: "a3", role: "assistant", content: "Told there.", parent_message_id: "u3" },
  ];
  messages = [...answered, { id: "u2", role: "user", content: "Anybody?" }];
  await app.model.refresh();
  messages = [...messages, ...elsewhere];
  await app.model.refresh();
  expect(all(".reply-actions")).toHaveLength(1);

  messages = answered;
  await app.model.refresh();
  // The app still shows one exchange while the service already has the one from the phone. The
  // refused run must end with that newer story, which makes two replies.
  messages = [...answered, ...elsewhere];
  refusal = "Not now.";
  expect(await app.model.run("regenerate")).toBe(false);
  expect(all(".typing")).toEqual([]);
  expect(all(".ai-bubble .prose").map((reply) => reply.textContent?.slice(0, 5))).toEqual(["Told ", "Told "]);
});

test("the menu opens by key and right click, and only the latest exchange can be edited", () => {
  const rightClick = (id: string) =>
    one(`[data-mid="${id}"] .prose`).dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true }));
  rightClick("a1");
  expect(menu()).toEqual(["Copy message", "Delete From Here"]);
  one('[data-action="close-dialog"]').click();
  // Shift+F10 is the usual key for a context menu. `u3` belongs to the last exchange, so editing
  // is offered, unlike for `a1`.
  one('[data-mid="u3"]').dispatchEvent(new KeyboardEvent("keydown", { key: "F10", shiftKey: true, bubbles: true }));
  expect(menu()).toEqual(["Copy message", "Edit latest message", "Delete From Here"]);
  one('[data-action="close-dialog"]').click();

  // The member began to edit this message while it was the latest.
  app.model.data.formDrafts["message a1"] = { content: "Rewritten." };
  rightClick("a1");
  expect(menu()).toEqual(["Copy message", "Show unsaved edit", "Delete From Here"]);
  one('[data-action="edit-message"]').click();
  const texts = [one("#dialog-form h2").textContent, one<HTMLTextAreaElement>('[name="content"]').value];
  expect(texts).toEqual(["Unsaved edit", "Rewritten."]);
  delete app.model.data.formDrafts["message a1"];
});

test("a right click on selected words opens the browser's own menu", () => {
  const words = one('[data-mid="a1"] .prose p');
  const rightClick = () => {
    words.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true, button: 2 }));
    // Some systems select the word under the pointer by themselves.
    getSelection()?.selectAllChildren(words);
    return words.dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true }));
  };
  // `dispatchEvent` returns false when the app has prevented the browser's menu. The words were
  // selected only after the press began, so the app's menu with its two rows opens.
  expect([rightClick(), menu().length]).toEqual([false, 2]);
  one('[data-action="close-dialog"]').click();
  // The selection from the first round still exists when this press begins, so it counts as the
  // member's own and the browser's menu is left alone.
  expect([rightClick(), menu().length]).toEqual([true, 0]);
  getSelection()?.removeAllRanges();
});

test("an edit is kept when its dialog closes, and never replaces what another device has written since", async () => {
  const edit = () => {
    one('[data-mid="a3"]').dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true }));
    one('[data-action="edit-message"]').click();
    return one<HTMLTextAreaElement>("#field-content");
  };
  // Saving without a change keeps what another device has written in the meantime.
  edit();
  messages = storyMessages().map((row) => (row.id === "a3" ? { ...row, content: "Reworded elsewhere." } : row));
  one<HTMLFormElement>("#dialog-form").requestSubmit();
  await expect.poll(() => one<HTMLDialogElement>("dialog").open).toBe(false);
  // The empty list shows that no procedure was called: an unchanged text isn't written over the
  // newer one.
  expect([one('[data-mid="a3"] .prose').textContent, asked]).toEqual(["Reworded elsewhere.", []]);

  const text = edit();
  text.value = "Told with more care.";
  text.dispatchEvent(new InputEvent("input", { bubbles: true }));
  one('[data-action="close-dialog"]').click();
  expect(edit().value).toBe("Told with more care.");
  messages = [...messages, { id: "u4", role: "user", content: "From my phone" }];
  one<HTMLFormElement>("#dialog-form").requestSubmit();
  await expect.poll(() => one("#toast").textContent).toMatch(/^The story has continued since/);
  expect(one<HTMLTextAreaElement>("#field-content").value).toBe("Told with more care.");
});

test("a message menu that was opened during a deletion stays open", async () => {
  let cut = () => {};
  answering = new Promise((done) => {
    cut = done;
  });
  const open = (id: string) =>
    one(`[data-mid="${id}"]`).dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true }));
  open("a3");
  one('[data-action="delete-message"]').click();
  one<HTMLFormElement>("#dialog-form").requestSubmit();
  // Lets the deletion get under way before the next menu opens. Its end must then not close a
  // dialog that it didn't open.
  await nextFrame();
  open("a1");
  cut();
  await expect.poll(() => one("#toast").textContent).toBe("Deleted, along with what the story noted from there on.");
  expect(menu()).toEqual(["Copy message", "Delete From Here"]);
});

// Each row holds the end of the test's name, what differs from a plain press, and how many menu
// rows must be there afterwards.
test.each([
  ["opens the menu", {}, 2],
  ["outlasts a redraw of its message", { redrawn: true }, 2],
  ["is none when the finger moves", { move: 11 }, 0],
  ["is none when it ends early", { up: 500 }, 0],
  ["never starts on a button", { on: '[data-action="continue-ai"]' }, 0],
])(
  "a long press %s",
  (_does, {
    move = 0,
    up = 0,
    redrawn = false,
    on = '[data-mid="a1"] .prose',
  }: { move?: number; up?: number; redrawn?: boolean; on?: string }, choices) => {
    // The app was opened with real timers; only the press itself runs on the fake clock.
    vi.useFakeTimers();
    const point = (type: string, clientX = 100) =>
      one(on).dispatchEvent(
        new PointerEvent(type, { bubbles: true, isPrimary: true, pointerId: 1, clientX, clientY: 50 }),
      );
    point("pointerdown");
    point("pointermove", 100 + move);
    if (redrawn) app.render();
    // With `up` at 0 the finger stays down for 550 ms, long enough for the menu. Otherwise it is
    // lifted after `up` ms.
    vi.advanceTimersByTime(up || 550);
    if (up) point("pointerup");
    // After an early end at 500 ms this brings the clock to 600, so a timer that was still running
    // would open the menu now.
    vi.advanceTimersByTime(100);
    expect(menu()).toHaveLength(choices);
    if (!choices) return;
    // Lifting the finger must not press the menu row that has opened under it.
    one('[data-action="delete-message"]').click();
    // Had the click counted, the question about deleting would have replaced the menu and its rows
    // would be gone.
    expect(menu()).toHaveLength(choices);
  },
);

test("an update of the app doesn't wait for fields that have left the page", () => {
  const work = workGuard(document);
  window.RerozoraInfrastructure = { work } as never;
  const type = (field: string) => one(field).dispatchEvent(new InputEvent("input", { bubbles: true }));
  type("#message-input");
  expect(work.isSafe()).toBe(false);
  // Drawing another screen marks the fields of the old one as saved, since their text is kept with
  // the story's drafts.
  app.navigate("control");
  expect(work.isSafe()).toBe(true);
  app.navigate("chat");
  one('[data-mid="a3"]').dispatchEvent(new MouseEvent("contextmenu", { bubbles: true, cancelable: true }));
  one('[data-action="edit-message"]').click();
  type("#field-content");
  one('[data-action="close-dialog"]').click();
  one("#message-input").blur();
  expect(work.isSafe()).toBe(true);
  // The window outlives the test, so the guard would otherwise stay for the tests that follow.
  delete window.RerozoraInfrastructure;
});

test("a failed choice of reply is undone and can be retried, unless the story has gone on elsewhere", async () => {
  refusal = "The choice was not saved.";
  one('[data-action="next"]').click();
  await expect.poll(() => one("#generation-error").textContent).toContain(refusal);
  expect(one(".variant-place").textContent).toBe("1 / 3");
  refusal = null;
  one('[data-action="retry"]').click();
  await expect.poll(() => one("#generation-error").textContent).toBe("");
  expect(one(".variant-place").textContent).toBe("2 / 3");

  refusal = "The choice was not saved.";
  one('[data-action="next"]').click();
  await expect.poll(() => one("#generation-error").textContent).toContain(refusal);
  refusal = null;
  // The failed choice was made for a story that ended with the third exchange. Now that another
  // message follows, Retry must drop it and show the newer story.
  messages = [...messages, { id: "u4", role: "user", content: "From my phone" }];
  one('[data-action="retry"]').click();
  await expect.poll(() => one("#toast").textContent).toMatch(/^The story has continued since/);
  expect([one("#generation-error").textContent, one('[data-mid="u4"] .prose').textContent]).toEqual([
    "",
    "From my phone",
  ]);
});

test("Retry puts the cursor into the message field on a computer, and opens no keyboard on a phone", async () => {
  const device = vi.spyOn(window, "matchMedia");
  for (const isDesk of [true, false]) {
    device.mockReturnValue({ matches: isDesk } as MediaQueryList);
    refusal = "Not now.";
    // Three saved replies are enough for both rounds: the computer goes from 1 to 2, the phone
    // from 2 to 3.
    one('[data-action="next"]').click();
    await expect.poll(() => one("#generation-error").textContent).toContain(refusal);
    refusal = null;
    one('[data-action="retry"]').focus();
    one('[data-action="retry"]').click();
    await expect.poll(() => one("#generation-error").textContent).toBe("");
    expect(document.activeElement === one("#message-input")).toBe(isDesk);
  }
  device.mockRestore();
});

test("a scene's picture is the app's own or comes over https, and can't inject other styles", () => {
  expect(storyPicture("assets/chat-background.webp")).toMatch(/^http.*\/assets\/chat-background\.webp$/);
  expect(["assets/../x.webp", "http://example.com/a.png", "javascript:alert(1)"].map(storyPicture)).toEqual([
    "",
    "",
    "",
  ]);
  const style = document.createElement("i").style;
  // The address tries to close the quotes and add a style. Left as it is, it would make the value
  // invalid and the picture would be missing, so both the picture and the unset colour are
  // checked.
  style.setProperty("background-image", cssStoryPicture('https://example.com/a.png"); color: red; x: url("b'));
  expect(style.backgroundImage).toContain("example.com/a.png");
  expect(style.color).toBe("");
});
