/*
 * Plays made-up members who write, save, resume and switch characters in random order, and checks
 * after each action that no word they wrote has gone. `memberWith` sets up two memory stores, the
 * actions and the list of words written; the test at the end draws actions from a seeded generator
 * and calls `lost` after each one. The stores and the word list carry over from action to action
 * within one seed, so a later action meets whatever the earlier ones left behind.
 */
import { afterEach, expect, it, vi } from "vitest";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { endStudioVisit, STUDIO_KEY } from "../../backend/transport/studio-visit";
import { memoryStore } from "../../kit/memory-store";
import { type Fields, recordOf, recordsOf, textOf } from "../../kit/read";
import { readJson } from "../../kit/storage";
import type { Method } from "../shared/methods";
import { beginCharacter, characterDesk, characterDraft, characterNow } from "./draft";
import { savePendingCharacters } from "./pending";
import { type CharacterSave, saveCharacter } from "./save";
import { openStoryCharacter } from "./studio";

afterEach(() => void vi.useRealTimers());

/** A made-up member: `lost` returns the words they have written that are no longer stored anywhere. */
function memberWith(random: (most: number) => number) {
  const [device, tab] = [memoryStore({ [OWNER_KEY]: "member" }), memoryStore()];
  const desk = characterDesk(device);
  const words: string[] = [];
  // On an empty list `random(0)` is NaN, since it takes a remainder by zero, so the lookup gives
  // undefined. The callers test for that before they open or edit anything.
  const oneOf = <Item>(items: readonly Item[]): Item | undefined => items[random(items.length)];
  const method = (): Method => (random(2) ? "simple" : "advanced");
  const write = (way: Method, place: string, before: unknown) => {
    // The full stop ends the word, so a search for `word1.` doesn't find it inside `word12.`.
    words.push(`word${words.length}.`);
    const text = `${textOf(before)} ${words.at(-1)}`;
    characterDraft(device, way).change(
      new Map([
        ["title", `T${words.length}`],
        [place, text],
      ]),
    );
  };
  let saved = 0;
  // The answer holds just an id and the image, never the text, so a saved word counts as kept only
  // if the device or the tab still has it.
  const backend = {
    user: () => ({ id: "member" }),
    edge: async () => [],
    saveCreation: async ({ id, image }: Fields) => ({ id: id ?? `server-${++saved}`, image }),
  } as unknown as CharacterSave["backend"];

  const actions: Record<string, () => unknown> = {
    describe: () => write(method(), "description", characterNow(device).description),
    "fill in": () =>
      write("advanced", "fields.lore.species", recordOf(recordOf(characterNow(device).fields).lore).species),
    "save draft": () => characterNow(device).id && desk.saveCopy(),
    resume() {
      const copy = oneOf(desk.savedDrafts());
      if (copy) desk.open(copy.draft, copy.picture);
    },
    edit() {
      const row = oneOf(readJson(device, "rerozora-draft", (library) => recordsOf(recordOf(library).characters)));
      if (row) characterDesk(device).edit(row);
    },
    create: () => beginCharacter(device),
    save() {
      const way = method();
      const draft = characterDraft(device, way);
      return characterNow(device).title && saveCharacter({ backend, device, tab, draft, desk, method: way });
    },
    "open a story's": () =>
      tab.read(STUDIO_KEY) ??
      openStoryCharacter(device, tab, {
        ...{ rpId: "r", chatId: "main", characterId: "c", picture: "" },
        draft: { title: "Vesk", ...(random(2) && { fields: {} }) },
      }),
    "leave the story's"() {
      if (tab.read(STUDIO_KEY) === null) return;
      endStudioVisit(device, tab, "member");
      savePendingCharacters(device);
    },
  };
  return {
    actions,
    lost: () => words.filter((word) => !JSON.stringify([device.all(), tab.all()]).includes(word)),
  };
}

it("keeps every word, whatever is opened, resumed and saved over it", async () => {
  vi.useFakeTimers({ toFake: ["Date"], now: 0 });
  for (let seed = 1; seed <= 150; seed++) {
    let state = seed;
    const random = (most: number) => {
      // The product stays below 2^53, so it is exact and a seed repeats its run. Seed 1 gives
      // 48271 first, and 48271 % 9 is 4, which picks `edit`, the fifth of the nine actions.
      state = (state * 48271) % 2147483647;
      return state % most;
    };
    const { actions, lost } = memberWith(random);
    const done: string[] = [];
    for (let at = 0; at < 22; at++) {
      const names = Object.keys(actions);
      const name = names[random(names.length)] ?? "";
      done.push(name);
      // The faked clock stands still by itself, so without this step every action would happen at
      // the same time.
      vi.setSystemTime(Date.now() + 1000);
      await actions[name]?.();
      expect(lost(), `${seed}: ${done.join(", ")}`).toEqual([]);
    }
  }
});
