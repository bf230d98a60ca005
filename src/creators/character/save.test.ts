/*
 * Runs saveCharacter against in-memory stores and a stub backend. savingOf seeds the device and
 * the draft, and the stub records each creation request in `sent`, from which it also builds the
 * account's list of rows. The tests save once or twice, then compare what was sent with the
 * library, the selection and the saved drafts on the device. Callbacks queued in `answers` let a
 * test act, or fail, in the middle of a save.
 */
import { describe, expect, it, vi } from "vitest";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { memoryStore } from "../../kit/memory-store";
import type { Fields } from "../../kit/read";
import { chosenCast, selectCast } from "../cast/chosen-cast";
import { sheetsOnDevice } from "../scenario/sheets";
import type { Method } from "../shared/methods";
import { characterDesk, characterDraft } from "./draft";
import { type CharacterSave, saveCharacter } from "./save";

const PICTURE = "data:image/png;base64,AAAA";
const ADDRESS = "https://pictures.example/1.png";

/**
 * `words` go into the draft, and `values` are further entries of the device store. `sent` and
 * `answers` are the same arrays the stub uses, so a test can queue a callback before a save and
 * read the requests after it.
 */
function savingOf(words: Record<string, unknown>, method: Method = "simple", values: Record<string, string> = {}) {
  const [device, tab] = [memoryStore({ [OWNER_KEY]: "member", ...values }), memoryStore()];
  const draft = characterDraft(device, method);
  draft.note(new Map(Object.entries(words)));
  const sent: Fields[] = [];
  const answers: (() => void)[] = [];
  const tools: CharacterSave = {
    ...{ device, tab, draft, method, desk: characterDesk(device) },
    backend: {
      // The same id as under OWNER_KEY on the device, so the stored data belongs to the signed-in
      // member.
      user: () => ({ id: "member" }) as ReturnType<CharacterSave["backend"]["user"]>,
      // Lists whatever was sent so far, numbered as in saveCreation: the first request becomes
      // server-1. A save whose answer was lost can therefore still be found here.
      edge: async () =>
        sent.map(({ kind, fields }, at) => ({ id: `server-${at + 1}`, item_type: kind, payload: fields })),
      uploadImage: async () => ADDRESS,
      saveCreation: async (request) => {
        sent.push(request);
        // Runs after the request was recorded, so a callback that throws stands for a server that
        // stored the character but couldn't say so. Each request uses up one callback.
        answers.shift()?.();
        const id = request.id ?? `server-${sent.length}`;
        return { id, image: request.image } as Awaited<ReturnType<CharacterSave["backend"]["saveCreation"]>>;
      },
    },
  };
  return { tools, device, tab, draft, sent, answers };
}
const library = (device: ReturnType<typeof memoryStore>) =>
  JSON.parse(device.read("rerozora-draft") ?? "{}").characters;

/**
 * 60 sentences of 20 characters, less the last space, make 1199 characters, enough to show if a
 * description is cut short.
 */
const LONG = "She keeps the lamp. ".repeat(60).trim();
/**
 * The row's id and its draft's id differ on purpose, because either may be the one a draft
 * carries. `kept` stands for a field that the creator doesn't know and must leave in place.
 */
const ADVANCED = {
  ...{ id: "server-9", name: "Mira", image: ADDRESS, ownedByUser: true, creatorVersion: "unified-v1" },
  ...{ content_rating: "NSFW", canon_mode: "Canon", tags: ["sea"], source_name: "Lanterns", kept: 1 },
  payload: { description: "Old", fields: { lore: { species: "elf" }, public_description: "Old" } },
  creatorDraft: { id: "draft", title: "Mira", description: "Old", fields: { lore: { species: "elf" } } },
};

describe("saving a character", () => {
  it("sends the picture's address, keeps a row with the whole description, and updates it afterwards", async () => {
    const { tools, device, tab, draft, sent } = savingOf({ title: "Mira", description: LONG });
    tools.desk.changePicture(PICTURE);
    expect(await saveCharacter(tools)).toMatchObject({ creation: { id: "server-1" } });
    // The picture's data must reach neither the request nor the device's storage, only its
    // uploaded address.
    expect(JSON.stringify([sent, device.all()])).not.toContain("data:image");
    expect(sent[0]).toMatchObject({ remote: false, name: "Mira", description: LONG, image: ADDRESS });
    expect(library(device)).toMatchObject([{ id: "server-1", name: "Mira", description: LONG, ownedByUser: true }]);

    // Without the tab's entries, the second save must still recognise the character as server-1
    // instead of creating another.
    for (const key of tab.keys()) tab.remove(key);
    draft.change(new Map([["title", "Mira Vane"]]));
    await saveCharacter(tools);
    expect(sent[1]).toMatchObject({ remote: true, id: "server-1", name: "Mira Vane" });
    expect(library(device)).toHaveLength(1);
  });

  it("saving a quick character replaces them in the library, where their former number still finds them", async () => {
    // The stored id is the number 0 while the draft has the text "0", so the two must match across
    // types.
    const characters = [{ id: 0, name: "Minute", ownedByUser: true }, { id: "a" }];
    const { tools, device } = savingOf({ id: "0", title: "Minute" }, "simple", {
      "rerozora-draft": JSON.stringify({ characters, selected: ["a", 0] }),
    });
    await saveCharacter(tools);
    // The new row takes the old one's place in the list, and the selection below keeps its order
    // too.
    expect(library(device).map(({ id }: Fields) => id)).toEqual(["server-1", "a"]);
    expect(chosenCast(device).selected).toEqual(["a", "server-1"]);
    selectCast(device, ["0"]);
    expect(chosenCast(device).selected).toEqual(["server-1"]);
    expect(sheetsOnDevice(device).find(({ id }) => id === "0")?.name).toBe("Minute");
  });

  it.each(["server-9", "draft"])("a simple save leaves the sheet of an advanced character alone (%s)", async (id) => {
    const values = { "rerozora-draft": JSON.stringify({ characters: [{ id: 0 }, ADVANCED], selected: [0] }) };
    const { tools, device, sent } = savingOf({ id, title: "Mira Vane", description: "New" }, "simple", values);
    await saveCharacter(tools);
    const { title: _, ...creatorDraft } = ADVANCED.creatorDraft;
    expect(sent[0]).toMatchObject({
      ...{ id: "server-9", content_rating: "NSFW", canon_mode: "Canon", tags: ["sea"], source_name: "Lanterns" },
      fields: {
        fields: { lore: { species: "elf" }, public_description: "New" },
        creatorDraft: { ...creatorDraft, id: "draft", title: "Mira Vane", description: "New" },
      },
    });
    // toMatchObject also compares the length of arrays, so an added third row would fail here.
    expect(library(device)).toMatchObject([{ id: 0 }, { id: "server-9", name: "Mira Vane", kept: 1 }]);
  });

  it("a simple save includes what was written in the steps", async () => {
    const { tools, device, sent } = savingOf({});
    const written = new Map([
      ["title", "Mira"],
      ["fields.lore.species", "elf"],
    ]);
    // Written through a second draft object on the same device. The sheet it adds makes
    // simpleCreation take the advanced path.
    characterDraft(device, "advanced").change(written);
    await saveCharacter(tools);
    const fields = { lore: { species: "elf" } };
    expect(sent[0]).toMatchObject({ name: "Mira", fields: { fields, creatorDraft: { fields } } });
  });

  it("saving again after a lost answer creates no second character", async () => {
    const { tools, tab, sent, answers, device } = savingOf({ title: "Mira" }, "advanced");
    answers.push(() => {
      throw new TypeError("Failed to fetch");
    });
    await expect(saveCharacter(tools)).rejects.toThrow("The server did not confirm this creation.");
    expect(tab.keys()).toEqual([]);
    expect(await saveCharacter(tools)).toMatchObject({ creation: { id: "server-1" }, news: "" });
    // The second request is an update. Had it carried no id, the stub would have answered
    // server-2.
    expect(sent.map(({ remote }) => remote)).toEqual([false, true]);
    expect(library(device)).toHaveLength(1);
  });

  it("words written during a save stay a draft, even when another draft was opened", async () => {
    const { tools, draft, answers } = savingOf({ title: "Mira" });
    const { desk } = tools;
    answers.push(() => {
      desk.open({ id: "other", title: "Wren" });
    });
    await saveCharacter(tools);
    // Nothing was written after the first save began, so opening another draft leaves no copy
    // behind.
    expect(desk.savedDrafts()).toEqual([]);

    draft.change(new Map([["title", "Mira Vane"]]));
    answers.push(() => {
      // Moves the clock on by a second, so the edit can't fall in the same millisecond as the
      // words being saved.
      vi.setSystemTime(Date.now() + 1000);
      draft.change(new Map([["description", "A keeper of lamps."]]));
      vi.useRealTimers();
      desk.open({ id: "third", title: "Ines" });
    });
    await saveCharacter(tools);
    expect(desk.savedDrafts()).toMatchObject([{ draft: { title: "Mira Vane", description: "A keeper of lamps." } }]);
  });

  it("asks for a name before anything is sent", async () => {
    // A title of spaces alone counts as missing.
    const { tools, sent } = savingOf({ title: " ", description: "Somebody" });
    await expect(saveCharacter(tools)).rejects.toThrow("A name or title is required.");
    expect(sent).toEqual([]);
  });
});
