import { expect, it } from "vitest";
import { isBasedOn } from "../../backend/cloud-sync/versions";
import { mapItem } from "../../backend/transport/records";
import { memoryStore } from "../../kit/memory-store";
import { characterDesk } from "../character/draft";
import { readCreation } from "../shared/account-creation";

const [FIRST, SECOND] = ["data:image/png;base64,AAAA", "data:image/png;base64,BBBB"];
const [CURRENT, SAVED, PICTURE] = [
  "rerozora.preview.character.current.v1",
  "rerozora.preview.character.savedDrafts.v1",
  "rerozora.creator.picture.character",
];
const began = { at: "2027-01-01T10:00:00.000111111Z", otherwise: {} };
const mira = { id: "character-1", title: "Mira", updated: began.at, mode: "simple", began };
const later = { ...mira, updated: "2027-01-01T11:00:00.000222222Z", copied: began };

it.each([
  ["was still open", { ...mira, copied: began }, { [PICTURE]: FIRST }, ["Mira", FIRST]],
  ["was changed afterwards", { ...later, title: "Mira Vale" }, { [PICTURE]: FIRST }, ["Mira Vale", FIRST]],
  ["got another picture", later, { [PICTURE]: SECOND, [`${PICTURE}.character-1`]: FIRST }, ["Mira", SECOND]],
  ["was closed", null, { [`${PICTURE}.character-1`]: FIRST }, ["Mira", FIRST]],
])("a draft that an older version of the app has saved keeps its picture if it %s", (_, current, pictures, result) => {
  const values = {
    [SAVED]: JSON.stringify([mira]),
    ...(current && { [CURRENT]: JSON.stringify(current) }),
    ...pictures,
  };
  const device = memoryStore(values, 400 + Object.entries(values).flat().join("").length);
  const desk = characterDesk(device);
  expect(desk.savedDrafts().map(({ draft, picture }) => [draft.title, picture])).toEqual([["Mira", FIRST]]);
  expect(desk.catchUp()).toBe("");
  expect(desk.open(null)).toBe(true);
  expect(desk.savedDrafts().map(({ draft, picture }) => [draft.title, picture])).toEqual([result]);
});

it("a creation that was open in an older version of the app, and not changed there, leaves no draft behind", () => {
  const current = { ...mira, updated: later.updated, began: { ...began, picture: "" } };
  const desk = characterDesk(memoryStore({ [CURRENT]: JSON.stringify(current) }));
  expect([desk.open(null), desk.savedDrafts()]).toEqual([true, []]);
});

it("a creation that an older version of the app has saved still replaces the draft that it is based on", () => {
  const { began: _, copied: _copied, ...creatorDraft } = later;
  const row = { id: "1", item_type: "character", payload: { creatorDraft, over: [mira.updated] } };
  expect(isBasedOn(readCreation("character", mapItem(row)), mira)).toBe(true);
});
