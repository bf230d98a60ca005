/*
 * Runs several pages of a simulated browser against one disk and checks which page has an unsent
 * text after others close, crash, leave the story or change member. `browser` holds what the pages
 * share (disk, locks, change log), and its `open` gives a page its tab and its own store, then
 * takes over leftovers before it returns. The last test compares random steps with a model of the
 * words that are waiting or sent.
 */
import { describe, expect, it } from "vitest";
import { joinDrafts } from "../kit/composer-draft";
import { durableStore } from "../kit/durable-store";
import { tabsOfOneBrowser } from "../kit/fake-page-locks";
import { memoryChangeLog } from "../kit/memory-change-log";
import { memoryStore } from "../kit/memory-store";
import type { Store } from "../kit/storage";
import { handOverTyped, TYPED_MESSAGE } from "./transport/typed-texts";
import { type TextsByKey, unsentStore } from "./unsent-store";

const KEY = `${TYPED_MESSAGE}rp`;
const join = (left: readonly TextsByKey[]): TextsByKey => {
  const draft = joinDrafts(left.map((each) => each[KEY] ?? ""));
  return draft ? { [KEY]: draft } : {};
};

function browser(onDisk = memoryStore()) {
  const [tabs, notes] = [tabsOfOneBrowser(), memoryChangeLog()];
  async function open(tab = memoryStore(), member = "a") {
    const device = durableStore(onDisk, notes);
    // The take-over below reads both the device and the tab, so texts have to be handed over
    // before it.
    handOverTyped(device, tab, member);
    const pages = tabs.open();
    const atPause: (() => void)[] = [];
    const words = unsentStore({ device, tab, pages, atPause: (work) => atPause.push(work) }, member, "rp");
    const takeOver = async () => words.takeOver(await words.leftOver(), join);
    await takeOver();
    return {
      ...{ tab, takeOver },
      leave: words.leave,
      text: () => words.read(KEY),
      write: (text: string) => words.keep(KEY, text),
      // Only the latest work runs, as with a debounce. It stays in the list, so a second pause
      // repeats it, which changes nothing once the texts are stored.
      pause: () => atPause.at(-1)?.(),
      /** Closes the page without a chance to save anything. */
      crash: pages.close,
      // Settles while the page still holds its lock. `crash` skips this step, so words typed since
      // the last pause are then only in the tab.
      close() {
        const isKept = words.settle();
        pages.close();
        return isKept;
      },
    };
  }
  return { device: onDisk, open };
}

/** Resets the store to what was on the disk: a browser that crashes loses everything newer. */
function fallBack(store: Store, values: Record<string, string>): void {
  for (const key of store.keys()) store.remove(key);
  for (const [key, text] of Object.entries(values)) store.write(key, text);
}

describe("an unsent text", () => {
  it("comes back after its page is closed, for its member only, and is gone once it has been sent", async () => {
    const { open, device } = browser();
    const first = await open();
    first.write("I open");
    first.write("I open the door");
    // The first page still holds the lock on its key, so `leftOver` doesn't offer its text to this
    // one.
    expect((await open()).text()).toBe("");
    first.close();
    const others = await open(memoryStore(), "b");
    expect(others.text()).toBe("");
    others.close();
    const second = await open();
    expect(second.text()).toBe("I open the door");
    second.write("");
    second.close();
    expect((await open()).text()).toBe("");
    expect(device.keys()).toEqual(["rerozora.lasting"]);
  });

  it("stays with its tab, also after a crash, until another page has taken it over", async () => {
    const { open } = browser();
    const first = await open();
    first.write("I");
    // The first write went to the device at once with count 2, as opening had set the count to 1.
    // This one has count 3 and waits for a pause, so after the crash the tab's copy wins over the
    // device's "I".
    first.write("I open");
    first.crash();
    const again = await open(first.tab);
    expect(again.text()).toBe("I open");
    again.close();
    const elsewhere = await open();
    expect(elsewhere.text()).toBe("I open");
    // The tab still names a device copy, but `elsewhere` has removed that key. The tab's own text
    // therefore counts as taken over and is dropped.
    expect((await open(first.tab)).text()).toBe("");
    // A duplicated tab leaves the texts to the original.
    expect((await open(memoryStore(elsewhere.tab.all()))).text()).toBe("");
  });

  it.each([true, false])("survives a crash of the browser (tab restored: %s)", async (isTabBack) => {
    const { open, device } = browser();
    const page = await open();
    page.write("I");
    const [onDisk, inTab] = [device.all(), page.tab.all()];
    page.write("I open the");
    page.pause();
    page.crash();
    // The disk and the restored tab now hold no more than "I". The longer text has to come from
    // the change log, which isn't set back and which `leftOver` waits for through `recovered`.
    fallBack(device, onDisk);
    expect((await open(memoryStore(isTabBack ? inTab : {}))).text()).toBe("I open the");
  });

  it("moves to another tab when its member leaves the story in this one, and comes back the same way", async () => {
    const { open } = browser();
    const first = await open();
    first.write("I");
    first.write("I open");
    first.leave();
    const second = await open();
    expect(second.text()).toBe("I open");
    second.write("I open the door");
    // The second page has locked its key, so nothing is left over, and the copy that this tab
    // names is gone. Only after `second.leave()` is there something to take.
    await first.takeOver();
    expect(first.text()).toBe("");
    second.leave();
    await first.takeOver();
    expect(first.text()).toBe("I open the door");
  });

  it("is kept only in the tab if the device is full, and the page is told so", async () => {
    const { open } = browser(memoryStore({}, 200));
    const first = await open();
    // The second text has 7 + 20 × 9 = 187 characters, too many for the device once its key and
    // JSON are added. It still returns true, because the device isn't tried again until the next
    // pause or `close`.
    expect([first.write("I open"), first.write(`I open ${"the door ".repeat(20)}`)]).toEqual([true, true]);
    expect(first.close()).toBe(false);
    const again = await open(first.tab);
    expect(again.text()).toHaveLength(187);
    expect(again.write("I open")).toBe(true);
    expect(again.close()).toBe(true);

    const nowhere = await browser(memoryStore({}, 0)).open();
    // Once the text has been sent, nothing unsaved is left to warn about.
    expect(["I open", "", ""].map(nowhere.write)).toEqual([false, true, true]);
  });

  it("comes back from where earlier versions of the app kept it", async () => {
    const { open } = browser(memoryStore({ "rerozora.typed.a.1": JSON.stringify({ [KEY]: "I open" }) }));
    (await open()).close();
    expect((await open()).text()).toBe("I open");
  });

  it.each([1, 2, 3, 4, 5, 6, 7, 8])(
    "is neither lost nor sent twice, however its pages are closed (%i)",
    async (seed) => {
      const random = randomFrom(seed);
      const any = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)] as Item;
      const { open, device } = browser();
      type Page = Awaited<ReturnType<typeof open>>;
      const pages: Page[] = [await open()];
      const closed: Page["tab"][] = [];
      // Words that have to be there at the end.
      const waiting = new Set<string>();
      const sent = new Set<string>();
      /** Typed since the last pause: a crash may lose these words. */
      const fresh = new Map<Page, string[]>();
      const leave = (page: Page) => {
        pages.splice(pages.indexOf(page), 1);
        closed.push(page.tab);
      };
      let onDisk = device.all();
      for (let step = 0; step < 200; step += 1) {
        if (random() < 0.1) onDisk = device.all();
        // The whole browser crashes: no closed tab can be reopened, and the disk returns to its
        // last snapshot. Words stored at a pause since that snapshot are still expected back.
        if (random() < 0.02) {
          for (const page of pages.splice(0)) {
            page.crash();
            for (const word of fresh.get(page) ?? []) waiting.delete(word);
          }
          closed.length = 0;
          fallBack(device, onDisk);
        }
        const page = pages.length > 0 && random() < 0.9 ? any(pages) : null;
        if (!page) {
          // Taking the tab out of `closed` keeps two pages from sharing it. If none is closed, the
          // page gets a new tab.
          const tab =
            random() < 0.5
              ? memoryStore()
              : (closed.splice(Math.floor(random() * closed.length), 1)[0] ?? memoryStore());
          pages.push(await open(tab));
          continue;
        }
        const act = random();
        if (act < 0.45) {
          // The step number makes each word unique, so a word that comes back twice shows. The
          // first word of an empty field is stored at once and so never counts as fresh.
          const word = `w${step}.`;
          const isFirst = page.text() === "";
          page.write(isFirst ? word : `${page.text()} ${word}`);
          waiting.add(word);
          if (!isFirst) fresh.set(page, [...(fresh.get(page) ?? []), word]);
        } else if (act < 0.6) {
          page.pause();
          fresh.delete(page);
        } else if (act < 0.7) {
          for (const word of page.text().split(/\s+/).filter(Boolean)) {
            expect(sent).not.toContain(word);
            sent.add(word);
            waiting.delete(word);
          }
          page.write("");
          fresh.delete(page);
        } else if (act < 0.8) {
          page.close();
          leave(page);
        } else if (act < 0.9) {
          page.crash();
          leave(page);
          for (const word of fresh.get(page) ?? []) waiting.delete(word);
        } else {
          page.close();
          leave(page);
          const others = await open(page.tab, "b");
          expect(others.text()).toBe("");
          others.close();
        }
      }
      for (const page of pages) page.close();
      const words = (await open()).text().split(/\s+/).filter(Boolean);
      expect(new Set(words).size).toBe(words.length);
      // Other words may be there too: a fresh word lost to the model in a crash can still come
      // back from its tab.
      expect(words).toEqual(expect.arrayContaining([...waiting]));
      for (const word of words) expect(sent).not.toContain(word);
    },
  );
});

/**
 * Repeats the same sequence for a seed, so a failing run can be replayed. The seed can't be 0,
 * which would give only zeros. Seed 1 gives about 0.00002, then 0.085. Results stay below 1, so
 * they are valid for picking an index.
 */
function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 48271) % 2147483647;
    return state / 2147483647;
  };
}
