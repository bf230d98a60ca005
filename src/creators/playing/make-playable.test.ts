/*
 * Runs `makePlayable` and `takeFromAccount` on stores in memory and on an account that is just an
 * array of rows. Saving changes that array, and later loads see the change, so a test can call
 * `makePlayable` repeatedly and watch whether a row is added twice. Each test then compares both
 * sides: the rows of the account and the library that `chosenCast` reads from the device.
 */
import { expect, it } from "vitest";
import type { Backend } from "../../backend/client";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { mapItem } from "../../backend/transport/records";
import { memoryStore } from "../../kit/memory-store";
import { type Fields, recordOf } from "../../kit/read";
import { chosenCast } from "../cast/chosen-cast";
import { makePlayable, takeFromAccount } from "./make-playable";

/** A member's account that can do what it is asked and then lose the answer. */
function accountOf(rows: Fields[]) {
  let lost = 0;
  const backend = {
    user: () => ({ id: "member" }),
    // A copy, so that changes to loaded rows can't reach the account without `saveCreation`.
    edge: async () => structuredClone(rows),
    uploadImage: async (image: string) => image,
    async saveCreation({ kind, id, name, description, fields }: Fields) {
      // New ids count the rows: with the scenario alone in the account, the first character
      // becomes `new-1` and the next `new-2`.
      const row = {
        id: id ?? `new-${rows.length}`,
        item_type: kind,
        title: name,
        summary: description,
        payload: fields,
      };
      // A known id replaces its row in place, which keeps the scenario first for `payload`.
      // Otherwise the index is the array's length, where `splice` removes nothing and appends.
      const at = rows.findIndex((each) => each.id === id);
      rows.splice(at < 0 ? rows.length : at, 1, row);
      // The row is already stored when this throws, so the caller sees a failure although the save
      // took effect.
      if (lost-- > 0) throw new TypeError("Failed to fetch");
      return mapItem(row);
    },
  } as unknown as Backend;
  return {
    backend,
    loseAnswers(count: number) {
      lost = count;
    },
    titles: () => rows.map(({ title }) => title),
    payload: () => recordOf(rows[0]?.payload),
  };
}

const scenario = () => ({
  ...{ id: "s", item_type: "scenario", title: "Ferry", summary: "Fog." },
  payload: {
    cast_character_ids: ["0", "9", "10"],
    creatorDraft: { cast: ["9"], carry: { cast: ["9"], opening: "9" } },
  },
});
/**
 * The library has numbers as ids while the scenario and `selected` in the list of scenarios have
 * texts, so ids must be compared as text.
 */
const deviceWith = (...characters: Fields[]) =>
  memoryStore({
    [OWNER_KEY]: "member",
    "rerozora-draft": JSON.stringify({ characters, selected: [9] }),
    "rerozora-scenarios": JSON.stringify([{ id: "s", selected: ["9"] }]),
  });
const BOB = { id: 9, name: "Bob", role: "Ferryman", tags: ["Original"], description: "Rows.", ownedByUser: true };
/** His role is still the placeholder. */
const CY = { ...BOB, id: 10, name: "Cy", role: "New character" };

it("saves the cast that only this device has, with their roles, and puts their new ids into the scenario", async () => {
  const [account, device] = [accountOf([scenario()]), deviceWith(BOB, CY)];
  await makePlayable({ ...account, device }, "s");
  expect(account.titles()).toEqual(["Ferry", "Bob", "Cy"]);
  // `opening` keeps its "9" because it is a text, not a field that refers to people. "0" stays
  // too, as no character here has that id.
  expect(account.payload()).toEqual({
    cast_character_ids: ["0", "new-1", "new-2"],
    creatorDraft: { cast: ["new-1"], carry: { cast: ["new-1"], opening: "9" } },
  });
  expect(chosenCast(device)).toMatchObject({
    characters: [
      { id: "new-1", name: "Bob", role: "Ferryman", formerId: 9 },
      { id: "new-2", role: "" },
    ],
    selected: ["new-1"],
  });
  expect(device.read("rerozora-scenarios")).toBe('[{"id":"s","selected":["new-1"]}]');
});

it("saves each character once, even when answers are lost or a second device does the same", async () => {
  const [account, device, other] = [accountOf([scenario()]), deviceWith(BOB, CY), deviceWith(BOB, CY)];
  // Each run stops at its first lost answer: the first after storing Bob, the second after Cy, the
  // third after the scenario. The fourth finds all three in the account.
  account.loseAnswers(3);
  for (const _ of ["Bob", "Cy", "the scenario"]) {
    await expect(makePlayable({ ...account, device }, "s")).rejects.toThrow("nobody will be added twice");
  }
  await makePlayable({ ...account, device }, "s");
  // This device still has 9 and 10 while the scenario already names the new ids, so it must
  // recognise its own characters in the account.
  await makePlayable({ ...account, device: other }, "s");
  expect(account.titles()).toEqual(["Ferry", "Bob", "Cy"]);
  for (const { characters } of [chosenCast(device), chosenCast(other)]) {
    expect(characters.map(({ id }) => id)).toEqual(["new-1", "new-2"]);
  }
});

it("a device that lacks a scenario's cast takes them from the account", () => {
  const device = memoryStore({ [OWNER_KEY]: "member" });
  const bob = {
    id: "new-1",
    item_type: "character",
    title: "Bob",
    payload: { creatorDraft: { id: "9", title: "Bob" } },
  };
  // Without a draft id nothing links this character to "9", so it must stay out of the library.
  const stranger = { ...bob, id: "new-2", title: "Eve", payload: {} };
  takeFromAccount(device, [bob, stranger].map(mapItem), ["9"]);
  expect(chosenCast(device).characters).toMatchObject([{ id: "new-1", name: "Bob", formerId: 9 }]);
  expect(chosenCast(device).characters).toHaveLength(1);
});
