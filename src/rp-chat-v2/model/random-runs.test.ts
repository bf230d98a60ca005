import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { PERSONAS_KEY } from "../../device/personas";
import { tabsOfOneBrowser } from "../../kit/fake-page-locks";
import { memoryStore } from "../../kit/memory-store";
import { asStored, type Dice, runRandomly } from "../../kit/random-runs";
import { recordOf, recordsOf, textOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";
import { persona } from "../tools/persona-picker";
import { categoryIndex } from "./categories";
import { fakeService } from "./fake-service";
import { putPortrait } from "./portraits";
import type { RpData } from "./story-data";
import { choose, testBackend, testModel } from "./test-model";
import { putText, questionsIn, textAt } from "./text-conflicts";

const RP = "11111111-1111-4111-8111-111111111111";
const LOCATIONS = categoryIndex("locations");

/** The story as other apps have stored it: some rows have no id. */
const begun = () => ({
  scene: { notes: "It rains.", moon: "full", persona_details: { p1: { notes: "Limps." }, p2: { notes: "Sings." } } },
  world_bible: {
    locations: [{ title: "Hall", description: "The old hall.", weather: "fog" }],
    characters: [{ name: "Mira", notes: "Hums a tune." }, { name: "Odo" }],
  },
  knowledge: { facts: [{ title: "Key", description: "A brass key." }] },
});

/** The texts that members write. Rows without an id have one that each page makes up from their position. */
const placesIn = ({ bible }: Pick<RpData, "bible">): string[] =>
  [
    ["sceneNotes"],
    ["bible", String(LOCATIONS), bible[LOCATIONS]?.find(({ title }) => title === "Hall")?.id, "text"],
    ["cast", "cast-0", "notes"],
    ["knowledge", "entry-0", "text"],
    ["memories", "m1", "text"],
    ["personaDetails", "p1", "notes"],
    ["personaDetails", "p2", "notes"],
  ].map((path) => JSON.stringify(path));

const wordsIn = (text: string): string[] => text.match(/w\d+/g) ?? [];
const titlesIn = (...lists: unknown[]): string[] =>
  lists.flatMap(recordsOf).map(({ title, name }) => textOf(title) || textOf(name));

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["Date"] });
  const personas = JSON.stringify({ personas: ["p1", "p2"].map((id) => ({ id, name: id })) });
  vi.stubGlobal("localStorage", { getItem: (key: string) => (key === PERSONAS_KEY ? personas : null) });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/**
 * A member plays and edits one story on up to three devices, sometimes at the same moment. The connection breaks off
 * and loses answers. The member closes pages, plays another persona, and chooses between their own texts and newer
 * ones.
 *
 * At the end, each word that they didn't replace is stored or waits for their choice. Every row is there once, except
 * the deleted ones. All devices show the same, and fields that the app doesn't know are still there.
 */
async function live({ roll, oneOf }: Dice, diary: string[]): Promise<void> {
  vi.setSystemTime("2027-01-01");
  const service = fakeService(begun());
  service.stored.memories.push({ id: "m1", title: "Flood", what_happened: "The water rose." });

  /** Messages that reach the service after their page has given up waiting. */
  const late: (() => unknown)[] = [];
  const newBrowser = () => ({ device: memoryStore(), tabs: tabsOfOneBrowser() });
  const browser = newBrowser();
  async function newDevice(name: string) {
    /** `meanwhile` runs after a document was sent, and before it arrives. */
    const line: { isThere: boolean; meanwhile?: (() => Promise<unknown>) | undefined } = { isThere: true };
    const edge = async (...[fn, action, input]: Parameters<typeof service.edge>) => {
      const isLate = line.isThere && action === "generate" && roll(8) === 0;
      if (isLate) late.push(() => service.edge(fn, action, input).catch(() => {}));
      if (isLate || !line.isThere) throw new TypeError("Failed to fetch");
      if (action === "save_state") await line.meanwhile?.();
      return asStored(await service.edge(fn, action, input));
    };
    const storage = memoryStore();
    // Some of these devices are tabs of the same browser.
    const { device, tabs } = roll(3) === 0 ? browser : newBrowser();
    /** Once a page is closed, it gets no more answers. */
    const open = async () => {
      const pages = tabs.open();
      const page = {
        isOpen: true,
        close() {
          page.isOpen = false;
          pages.close();
        },
      };
      const edgeWhileOpen = (...call: Parameters<typeof edge>) =>
        edge(...call).finally(() => page.isOpen || new Promise(() => {}));
      const model = testModel(testBackend("member", { edge: edgeWhileOpen, rpc: async () => null }), RP, {
        device,
        storage,
        pages,
      });
      while (!(await model.init().catch(() => null)));
      return { model, page };
    };
    return { name, line, tabs, open, ...(await open()) };
  }
  type Device = Awaited<ReturnType<typeof newDevice>>;
  const here = await Promise.all(["phone", "laptop", "tablet"].slice(roll(3)).map(newDevice));

  let [count, who] = [0, ""];
  const say = (what: string) => diary.push(`${who} ${what}`);
  const wait = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000);
  /** The words that the member has written. Replaced are also those that they have decided against. */
  const [written, replaced] = [new Set<string>(), new Set<string>()];
  const said: string[] = [];
  const pictures: string[] = [];
  /**
   * The member only deletes rooms whose save was confirmed. A page that is still saving a room couldn't know that it
   * was deleted in the meantime.
   */
  const rooms = new Map<string, "added" | "known" | "deleted">();

  const actions: Record<string, (device: Device) => unknown> = {
    write({ model }) {
      const [place, word] = [oneOf(placesIn(model.data)), `w${++count}`];
      const before = textAt(model.data, place);
      const isNew = roll(2) === 0;
      const now = isNew ? `Now it is ${word}.` : `${before} And ${word}.`.trim();
      say(`writes "${now}" in place of "${before}"`);
      return model.change((story) => {
        if (!putText(story, place, now)) return;
        written.add(word);
        if (isNew) for (const each of wordsIn(before)) replaced.add(each);
      });
    },
    async add({ model }) {
      const title = `Room ${++count}`;
      rooms.set(title, "added");
      say(`adds ${title}`);
      const room = { id: crypto.randomUUID(), title, text: "", source: "manual" as const };
      const outcome = await model.change(({ bible }) => void bible[LOCATIONS]?.push(room));
      if (outcome === "saved") rooms.set(title, "known");
    },
    /** The service adds a room by itself, without an id. */
    learn() {
      const title = `Room ${++count}`;
      rooms.set(title, "known");
      diary.push(`The story learns of ${title}`);
      const { world_bible } = service.stored.state;
      Object.assign(world_bible ?? {}, {
        locations: [{ title, description: "" }, ...recordsOf(world_bible?.locations)],
      });
    },
    delete({ model }) {
      const title = oneOf(titlesIn(model.data.bible[LOCATIONS]).filter((each) => rooms.get(each) === "known"));
      if (!title) return;
      rooms.set(title, "deleted");
      say(`deletes ${title}`);
      return model.change(({ bible }) => {
        bible[LOCATIONS] = bible[LOCATIONS]?.filter((each) => each.title !== title) ?? [];
      });
    },
    /** An empty address removes the picture, but stays stored. */
    picture({ model }) {
      const now = roll(3) > 0 ? `https://pictures/${++count}` : "";
      say(`chooses the picture "${now}"`);
      pictures.push(now);
      return model.change((story) => putPortrait(story, "p1", now));
    },
    /** If the composer still has a text, the member takes it for unsent, and sends it again. */
    tell(device) {
      const { model } = device;
      if (model.controller.state.error && roll(2) === 0) {
        say("tries again");
        return model.retry();
      }
      if (!model.data.draft) said.push(`Message ${++count}`);
      model.data.draft ||= said.at(-1) ?? "";
      say(`says "${model.data.draft}"`);
      const telling = model.run("user", model.data.draft);
      if (roll(4) === 0) actions.close?.(device);
      return device.page.isOpen && telling;
    },
    play({ model }) {
      const id = model.data.persona.id === "p1" ? "p2" : "p1";
      say(`plays ${id}`);
      const app = { model, navigate() {}, root: { querySelectorAll: () => [] } } as unknown as RpChatApp;
      return persona.actions?.["play-as"]?.(app, [id, ""], null);
    },
    look({ model }) {
      say("looks");
      return model.refresh();
    },
    lose() {
      const call = oneOf(["save_state", "update_memory", "update_rp", "generate", "reply"]);
      const when = oneOf(["before", "after"] as const);
      say(`loses the next ${call} ${when} its work`);
      service.trouble.set(call, when);
    },
    travel({ line, model }) {
      line.isThere = !line.isThere;
      say(line.isThere ? "is back" : "has no line");
      return line.isThere && model.save();
    },
    close(device) {
      // The next page would join the texts of two composers into one message, which this test couldn't recognise.
      const others = here.filter(({ tabs, page }) => tabs === device.tabs && !page.isOpen);
      const isJoined = device.model.data.draft && others.some(({ model }) => model.data.draft);
      if (isJoined) return;
      say("closes the page");
      device.model.keepUnsaved();
      device.page.close();
    },
    /** Another device saves while this one's save is on its way, and may close the story before that arrives. */
    async cross(device) {
      const other = oneOf(here.filter(({ line, page }) => line !== device.line && line.isThere && page.isOpen));
      if (!other || !device.line.isThere) return;
      const save = async (each: Device) => oneOf([actions.write, actions.add, actions.delete])?.(each);
      device.line.meanwhile = async () => {
        device.line.meanwhile = undefined;
        who = other.name;
        await save(other).catch(() => {});
        if (roll(2) === 0) actions.close?.(other);
        if (roll(3) === 0) await comeBack(other);
      };
      await save(device).catch(() => {});
      device.line.meanwhile = undefined;
      // Each page reads the story again a few seconds after a save.
      wait(6);
      if (other.page.isOpen) await other.model.refresh().then(other.model.save);
    },
  };

  /** Opens the story again on a device where it was closed. This needs a connection. */
  async function comeBack(device: Device): Promise<void> {
    if (device.page.isOpen) return;
    diary.push(`${device.name} opens the story again`);
    device.line.isThere = true;
    Object.assign(device, await device.open());
    await device.model.save().catch(() => {});
  }

  function noteChoice(chosen: string, other: string): void {
    say(`chooses "${chosen}" over "${other}"`);
    for (const word of wordsIn(other)) replaced.add(word);
  }

  for (let step = 0; step < 30; step += 1) {
    wait(roll(20));
    if (roll(8) === 0) await late.shift()?.();
    const device = oneOf(here);
    who = device.name;
    await comeBack(device);
    // The question covers the page until it is answered.
    const [question] = questionsIn(device.model.data);
    const action = oneOf(["write", "write", "write", "tell", "tell", "tell", ...Object.keys(actions)]);
    await Promise.resolve(
      question ? choose(device.model, question, roll(2) === 0, noteChoice) : actions[action]?.(device),
    ).catch(() => {});
  }

  service.trouble.clear();
  for (const { line } of here) line.isThere = true;
  for (const arrive of late) await arrive();
  for (const device of here) await comeBack(device);
  for (const { model } of here) while (model.data.draft) await model.run("user", model.data.draft);
  // Changes that crossed can be saved again several times, until some time has passed.
  for (const seconds of [0, 0, 0, 0, 15]) {
    wait(seconds);
    // A save also fails to report that a deleted row has to stay.
    for (const { model } of here)
      await model
        .refresh()
        .then(model.save)
        .catch(() => {});
  }

  const told = service.stored.messages.filter(({ role }) => role === "user").map(({ content }) => content);
  expect(told.toSorted()).toEqual(said.toSorted());
  const { scene, world_bible, knowledge } = service.stored.state;
  const left = new Set(wordsIn(JSON.stringify([service.stored, here.map(({ model }) => model.data.formDrafts)])));
  expect([...written].filter((word) => !left.has(word) && !replaced.has(word))).toEqual([]);
  const kept = [...rooms.keys()].filter((title) => rooms.get(title) !== "deleted");
  const titles = titlesIn(world_bible?.locations, world_bible?.characters, knowledge?.facts, service.stored.memories);
  expect(titles.toSorted()).toEqual(["Flood", "Hall", "Key", "Mira", "Odo", ...kept].toSorted());
  expect(JSON.stringify([scene, world_bible])).toMatch(/"moon":"full".*"weather":"fog"/);
  // Nobody is asked about pictures, so the choice of either device may win.
  if (pictures.length > 0) expect(pictures).toContain(recordOf(scene?.portraits).p1);
  const shown = here.map(({ model: { isSaved, data } }) => [
    isSaved,
    data.portraits,
    ...placesIn(data).map((place) => textAt(data, place)),
  ]);
  for (const each of shown) expect(each).toEqual([true, ...(shown[0] ?? []).slice(1)]);
}

it("several devices can change a story over a bad connection without losing text or bringing back deleted entries", () =>
  runRandomly(150, live));
