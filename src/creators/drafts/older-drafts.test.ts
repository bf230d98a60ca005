/*
 * Checks that drafts and creations which older versions of the app have stored keep their words
 * and pictures under the current code. Most tests fill a memory store with values in an older
 * form, put a character or scenario desk over it, and compare what My Drafts then lists. Many call
 * `open(null)` before they look, because that is what moves a changed current draft into the list.
 * One test needs no store and asks only whether an account's creation is based on a draft, and
 * another reads the list through the library instead of a desk. The constants are shared, but each
 * test makes its own store, so the tests don't depend on their order.
 */
import { expect, it } from "vitest";
import { keptScenario } from "../../backend/cloud-sync/kept-scenarios";
import { isBasedOn, isUnchanged } from "../../backend/cloud-sync/versions";
import { storePendingDraft } from "../../backend/pending-drafts";
import { mapItem } from "../../backend/transport/records";
import { memoryStore } from "../../kit/memory-store";
import type { Fields } from "../../kit/read";
import { listAllDrafts, saveCreatorDrafts } from "../../library/drafts/creator-drafts";
import { characterDesk } from "../character/draft";
import { savePendingCharacters } from "../character/pending";
import { scenarioDesk, scenarioDraft } from "../scenario/draft";
import { readCreation } from "../shared/account-creation";

const [FIRST, SECOND] = ["data:image/png;base64,AAAA", "data:image/png;base64,BBBB"];
const FACE = "https://pictures.example/face";
/**
 * In these older values, `PICTURE` alone holds the open draft's picture, and `PICTURE` with a dot
 * and an id holds that of a saved draft or creation. `local-pictures.ts` puts a name made from the
 * picture's fingerprint after the dot instead, so a test that stores a picture under an id has
 * older data.
 */
const [CURRENT, SAVED, PICTURE] = [
  "rerozora.preview.character.current.v1",
  "rerozora.preview.character.savedDrafts.v1",
  "rerozora.creator.picture.character",
];
const began = { at: "2027-01-01T10:00:00.000111111Z", otherwise: {} };
/**
 * `updated` equals `began.at` and `otherwise` is empty, so nothing has changed since this draft
 * was begun. `later` is the same draft one hour on, at 11:00 instead of 10:00.
 */
const mira = { id: "character-1", title: "Mira", updated: began.at, mode: "simple", began };
const later = { ...mira, updated: "2027-01-01T11:00:00.000222222Z", copied: began };

it.each([
  ["was still open", { ...mira, copied: began }, { [PICTURE]: FIRST }, ["Mira", FIRST]],
  ["was changed afterwards", { ...later, title: "Mira Vale" }, { [PICTURE]: FIRST }, ["Mira Vale", FIRST]],
  ["got another picture", later, { [PICTURE]: SECOND, [`${PICTURE}.character-1`]: FIRST }, ["Mira", SECOND]],
  ["was closed", null, { [`${PICTURE}.character-1`]: FIRST }, ["Mira", FIRST]],
])("a draft that an older version of the app has saved keeps its picture if it %s", (_, current, pictures, result) => {
  // The saved draft is the same in every case. For the closed draft `current` is null, and
  // spreading null adds nothing, so the store has no `CURRENT` key at all.
  const values = {
    [SAVED]: JSON.stringify([mira]),
    ...(current && { [CURRENT]: JSON.stringify(current) }),
    ...pictures,
  };
  const device = memoryStore(values, 400 + Object.entries(values).flat().join("").length);
  const desk = characterDesk(device);
  expect(desk.savedDrafts().map(({ draft, picture }) => [draft.title, picture])).toEqual([["Mira", FIRST]]);
  // An empty text means no news. The open draft and its saved copy share an id, and neither may be
  // mistaken for a newer version from another device.
  expect(desk.catchUp()).toBe("");
  expect(desk.open(null)).toBe(true);
  // One item is expected, since closing a draft puts it in the place of the saved one with its id.
  // In the third case the list therefore goes from `FIRST` to `SECOND`.
  expect(desk.savedDrafts().map(({ draft, picture }) => [draft.title, picture])).toEqual([result]);
});

it("a saved draft that was open in an older version keeps its picture if another one is open when its member signs in", () => {
  const device = memoryStore({ [SAVED]: JSON.stringify([mira]) });
  storePendingDraft(device, CURRENT, { [CURRENT]: JSON.stringify({ ...mira, copied: began }), [PICTURE]: FIRST });
  savePendingCharacters(device);
  expect(characterDesk(device).savedDrafts()).toMatchObject([{ draft: { title: "Mira" }, picture: FIRST }]);
});

// The time alone doesn't make a change here: `updated` is an hour after `began.at`, but
// `otherwise` is empty.
it("a creation that was open in an older version of the app, and not changed there, leaves no draft behind", () => {
  const current = { ...mira, updated: later.updated, began: { ...began, picture: "" } };
  const desk = characterDesk(memoryStore({ [CURRENT]: JSON.stringify(current) }));
  // The items are evaluated from left to right, so the list is read after the draft was closed.
  expect([desk.open(null), desk.savedDrafts()]).toEqual([true, []]);
});

// Three versions meet: the account's row from 10:00, the copy from 11:00 under the id
// `character-1`, and the open draft from 12:00 under the id `1`. Matching by id alone would leave
// two drafts. `toMatchObject` also compares an array's length, so the test fails if the copy
// stays.
it("changes to a saved creation replace its copy in My Drafts that an older version of the app has stored", () => {
  const row = { id: "1", title: "Mira", creatorVersion: "unified-v1", creatorDraft: { ...mira, began: undefined } };
  const saved = { ...began, picture: "" };
  const changed = { ...mira, id: "1", title: "Mira Vale", updated: "2027-01-01T12:00:00.000333333Z" };
  const device = memoryStore({
    "rerozora-draft": JSON.stringify({ characters: [{ ...row, ownedByUser: true }] }),
    // The copy has the draft's first id, although it was made after the draft was saved to the account.
    [SAVED]: JSON.stringify([{ ...mira, updated: later.updated, began: saved }]),
    [CURRENT]: JSON.stringify({ ...changed, began: { ...saved, otherwise: { title: "Mira" } } }),
  });
  expect(characterDesk(device).open(null)).toBe(true);
  expect(characterDesk(device).savedDrafts()).toMatchObject([{ draft: { title: "Mira Vale" } }]);
});

it("other devices keep a creation's uploaded picture if an older version of the app had another one to upload", () => {
  const row = {
    id: "1",
    title: "Mira",
    image: FACE,
    creatorVersion: "unified-v1",
    creatorDraft: { ...mira, began: undefined },
  };
  const library = { "rerozora-draft": JSON.stringify({ characters: [{ ...row, ownedByUser: true }] }) };
  const device = memoryStore({ ...library, [`${PICTURE}.1`]: FIRST });
  expect(characterDesk(device).savedDrafts()).toMatchObject([{ draft: { title: "Mira" }, picture: FIRST }]);
  // This has to follow the first desk's work, since `SAVED` isn't among the values that `device`
  // started with. The other device gets the draft but not the picture's data, so `pictureOf` falls
  // back to the draft's `image`, which must still be `FACE`.
  const other = memoryStore({ ...library, [SAVED]: device.read(SAVED) ?? "" });
  expect(characterDesk(other).savedDrafts()).toMatchObject([{ draft: { title: "Mira" }, picture: FACE }]);
});

it("a creation that an older version of the app has saved still replaces the draft that it is based on", () => {
  const { began: _, copied: _copied, ...creatorDraft } = later;
  // The creation was written at 11:00 and names 10:00, the time of `mira`, in `over`. That list
  // lies beside `creatorDraft` in the payload, not inside it.
  const row = { id: "1", item_type: "character", payload: { creatorDraft, over: [mira.updated] } };
  expect(isBasedOn(readCreation("character", mapItem(row)), mira)).toBe(true);
});

it("a scenario that an older version of the app has saved without a time can be changed and saved", () => {
  const device = memoryStore({
    "rerozora.scenario.advanced.drafts.v1": '[{"id":"a","title":"Ferry","premise":"Fog."}]',
  });
  const desk = scenarioDesk(device);
  desk.open(desk.savedDrafts()[0]?.draft ?? null);
  // Save Draft also does this if nothing was written.
  scenarioDraft(device, "advanced").change(new Map());
  // A draft without a time must still count as unchanged after an empty change.
  expect(isUnchanged(scenarioDraft(device, "advanced").now())).toBe(true);
  // "Rain." is saved with the draft left open, so that "Sun." changes the same draft, which is
  // then saved by closing it. Each has to replace the version before it.
  for (const premise of ["Rain.", "Sun."]) {
    scenarioDraft(device, "advanced").change(new Map([["premise", premise]]));
    if (premise === "Rain.") desk.saveCopy();
    else desk.open(null);
    expect(desk.savedDrafts()).toMatchObject([{ draft: { premise } }]);
  }
});

it("a scenario's other version that an older version of the app has kept on each device is in My Drafts once", () => {
  const kept = { id: "kept-123-abc", title: "Ferry", premise: "Fog.", updatedAt: began.at };
  // `over` names the time of `kept`, so this version replaces it instead of standing beside it as
  // a fork.
  const changed = { ...kept, title: "Night Ferry", updatedAt: later.updated, over: [began.at] };
  // Another device already has this version of the app.
  for (const synced of [kept, changed]) {
    const device = memoryStore({
      "rerozora.account.owner": "member",
      "rerozora.scenario.advanced.drafts.v1": JSON.stringify([kept]),
      "rerozora-scenarios": JSON.stringify([keptScenario(synced)]),
    });
    saveCreatorDrafts(device);
    const titles = listAllDrafts(device).map(({ title }) => title);
    // "Night Ferry" contains "Ferry" too, so an old version left in the list would show up here as
    // a second title.
    expect(titles.filter((title) => title.includes("Ferry"))).toEqual([synced.title]);
  }
});

it("a new name that an older version of the app gives a scenario's other version is in My Drafts", () => {
  const kept = { id: "kept-123", title: "Ferry", premise: "Fog.", updatedAt: began.at };
  // Only the scenario's own title is replaced, after `keptScenario` has run. The draft must take
  // the new title and keep its premise.
  const device = memoryStore({
    "rerozora-scenarios": JSON.stringify([{ ...keptScenario(kept), title: "Night Ferry" }]),
  });
  expect(scenarioDesk(device).savedDrafts()).toMatchObject([{ draft: { title: "Night Ferry", premise: "Fog." } }]);
});

it.each([
  {
    ...{ kind: "character", desk: characterDesk, time: "updated" },
    ...{ simple: CURRENT, whole: "rerozora.preview.character.advanced.v1" },
    listed: (row: Fields) => ({ "rerozora-draft": { characters: [{ ...row, ownedByUser: true }] } }),
  },
  {
    ...{ kind: "scenario", desk: scenarioDesk, time: "updatedAt" },
    ...{ simple: "rerozora.scenario.simple.current.v1", whole: "rerozora.scenario.advanced.current.v1" },
    listed: (row: Fields) => ({ "rerozora-scenarios": [row] }),
  },
])("changes to a saved $kind in an older version of the app are kept, and aren't another device's", (given) => {
  const { kind, desk, time, simple, whole, listed } = given;
  const draft = { id: "mira", title: "Mira", premise: "Fog.", [time]: began.at };
  const row = { id: "1", title: "Mira", image: FACE, creatorVersion: "unified-v1", creatorDraft: draft };
  const saved = { ...began, picture: FACE };
  // The short form has noted its change only in its own record.
  const changed = { ...saved, otherwise: { title: "Mira" } };
  // Neither record is complete: `whole` has the premise but the old title, and `simple` has the
  // new title and a later time but no premise. The draft expected at the end joins "Mira Vale"
  // from one with "Fog." from the other.
  const values = {
    ...listed(row),
    [whole]: { ...draft, began: saved },
    [simple]: { id: "mira", title: "Mira Vale", [time]: later.updated, began: changed },
  };
  const texts = Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)]);
  const device = memoryStore({ ...Object.fromEntries(texts), [`rerozora.creator.picture.${kind}`]: FACE });
  expect([desk(device).catchUp(), desk(device).open(null)]).toEqual(["", true]);
  expect(desk(device).savedDrafts()).toMatchObject([{ draft: { title: "Mira Vale", premise: "Fog." }, picture: FACE }]);
});
