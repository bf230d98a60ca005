/*
 * Runs whole saves against a device in memory and an account that is a plain `Map`. `savingOf`
 * starts a draft and builds the tools for it. Its backend stores a request first, then runs the
 * work set with `whileSending`, and answers last, so a test can lose the answer to a save that has
 * reached the account, or change something in the middle of one. The tests then compare the
 * requests in `sent` with the personas and drafts left on the device. `latestVersion` and
 * `refusalOf` are also checked directly.
 */
import { describe, expect, it } from "vitest";
import { join } from "../../backend/cloud-sync/join";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { mapPersona } from "../../backend/transport/persona-row";
import {
  type LocalPersona,
  PERSONAS_KEY,
  type PersonaStore,
  readPersona,
  readPersonaStore,
} from "../../device/personas";
import { memoryStore } from "../../kit/memory-store";
import { changeJson } from "../../kit/storage";
import { duplicate, remove, writeText } from "../store/changes";
import { draftAt, findDraft, listDrafts } from "./drafts";
import { latestVersion } from "./merge-versions";
import { findUnconfirmedSave, refusalOf, type SaveTools, savePersona } from "./save";

/**
 * What the member chooses is a data URL. The upload below answers with `ADDRESS` for whatever it
 * gets, so the two tell whether a picture has been uploaded.
 */
const PICTURE = "data:image/png;base64,AAAA";
const ADDRESS = "https://pictures.example/1.png";
const ROUTE = { mode: "simple", step: 2 } as const;

/**
 * The owner is the same "member" that `user` returns in `savingOf`. A test that changes one of the
 * two acts out a change of account. `limit` is for the test of a full device.
 */
const deviceOf = (values: Record<string, string> = {}, limit?: number) =>
  memoryStore({ [OWNER_KEY]: "member", ...values }, limit);

/**
 * Enters `words` at once, so the draft is already written when a test gets it. An empty `id` means
 * a new persona. Each call has an account of its own: two savings on one device share their
 * personas and drafts, but not what the backend has stored, unless the test replaces `edge` and
 * `saveCreation`.
 */
function savingOf(words: Record<string, unknown>, device = deviceOf(), id = "") {
  const draft = findDraft(device, id);
  draft.enter(new Map(Object.entries(words)), ROUTE);
  const sent: Record<string, unknown>[] = [];
  const account = new Map<unknown, Record<string, unknown>>();
  let sending = () => {};
  const tools: SaveTools = {
    ...{ device, draft, mode: "simple" },
    // The clock stands still at one second after the start of 1970. Versions dated 1969 in the
    // tests below are therefore older than a save made with these tools.
    now: () => new Date(1000),
    backend: {
      user: () => ({ id: "member" }) as ReturnType<SaveTools["backend"]["user"]>,
      // Whatever is asked for, the answer is the list of the account's personas at the time of the
      // call. That list is how a later attempt can learn the id of a persona whose answer was
      // lost.
      edge: async () => ({
        items: [...account].map(([id, { fields, name, image }]) => ({ id, name, image_url: image, profile: fields })),
      }),
      uploadImage: async () => ADDRESS,
      saveCreation: async (request) => {
        // A request without an id creates a persona, and one with an id overwrites it. The first
        // creation gives "server-1" and a second would give "server-2", so an unwanted duplicate
        // shows in the ids.
        const id = request.id ?? `server-${account.size + 1}`;
        sent.push(request);
        // This copy is shallow: `fields` remains the same object as in `sent`. A test below relies
        // on that to change the account's version through `sent[0]`.
        account.set(id, { ...request });
        // By now the account has the persona. If this throws, the save fails for the caller
        // although the server has done its part.
        sending();
        return { id, image: request.image } as Awaited<ReturnType<SaveTools["backend"]["saveCreation"]>>;
      },
    },
  };
  // The work stays in place for later saves, too. Tests that go on to a successful save must
  // replace it with an empty function first.
  const whileSending = (work: () => void) => {
    sending = work;
  };
  // Passing `undefined` also selects the default, a `TypeError` as `fetch` gives it when the
  // connection fails.
  const loseAnswer = (failure: Error = new TypeError("Failed to fetch")) =>
    whileSending(() => {
      throw failure;
    });
  return { tools, draft, sent, device, whileSending, loseAnswer };
}

/**
 * Null if no personas have been stored, so a test can tell that apart from an empty list.
 */
const keptIn = (device: ReturnType<typeof memoryStore>) => JSON.parse(device.read(PERSONAS_KEY) ?? "null");

describe("saving a persona", () => {
  it("sends and stores the picture's address, never its data", async () => {
    const saving = savingOf({ name: "Mira" });
    saving.draft.changePicture(PICTURE);
    expect(await savePersona(saving.tools)).toBe("server-1");
    // The whole device is searched, not just its personas, because a draft could also have left
    // the picture's data behind.
    expect(JSON.stringify([saving.sent, saving.device.all()])).not.toContain("data:image");
    expect(saving.sent[0]).toMatchObject({ remote: false, image: ADDRESS });
    // The device had no persona before, so the first one also becomes the default. A later test
    // has a default already and expects it to stay.
    expect(keptIn(saving.device)).toMatchObject({
      defaultId: "server-1",
      recent: ["server-1"],
      personas: [{ image: ADDRESS }],
    });
    expect(listDrafts(saving.device)).toEqual([]);
  });

  // The copy has the number 5 as its id, which the account doesn't know, so its request must say
  // `remote: false`. The answer then gives it the id "server-1".
  it.each([
    ["a copy, unknown to the server", 5, { remote: false }],
    ["a persona of the account", "server-1", { remote: true, id: "server-1" }],
  ])("an edit changes only the fields that the member has changed: %s", async (_, id, request) => {
    const older = {
      ...{ id, name: "Old", favorite: true, created: "then", preferences: "slow", recentRps: [{ title: "x" }] },
      profile: { relationships: { family: { mother: "Ana" } } },
    };
    const device = deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas: [older], defaultId: id, recent: [id] }) });
    const saving = savingOf({ name: "New" }, device, String(id));
    // The notes are written on the persona's own page while the request is under way. The result
    // must have them as well as the new name, so the save has to read the store again after the
    // answer instead of writing back what it read at the start.
    saving.whileSending(
      () => void changeJson(device, PERSONAS_KEY, readPersonaStore, (s) => s && writeText(id, "notes", "Later.")(s)),
    );
    await savePersona(saving.tools);
    expect(saving.sent[0]).toMatchObject(request);
    // The new id must replace the old one in all three places. With 5 left in `defaultId` or
    // `recent`, they would point to a persona that is gone. Fields that the creator wasn't asked
    // to change, such as `favorite` and the mother's name, must come through as they were.
    expect(keptIn(device)).toMatchObject({
      personas: [{ ...older, id: "server-1", name: "New", notes: "Later." }],
      defaultId: "server-1",
      recent: ["server-1"],
    });
    expect(keptIn(device).personas).toHaveLength(1);
  });

  it("changes from two devices are merged, and a copy is only kept if both have changed the same field", async () => {
    const ann = { id: "server-1", name: "Ann", appearance: "Tall.", style: "Plain." };
    const before = { personas: [ann] };
    // Shared by the three devices, in place of the separate accounts from `savingOf`. Each save
    // leaves its fields here for the next device to find.
    let account: Record<string, unknown> = ann;
    const savedAt = async (time: number, words: Record<string, string>) => {
      // Every device starts from the same old version, so none has seen what the others saved.
      const device = deviceOf({ [PERSONAS_KEY]: JSON.stringify(before) });
      const { tools } = savingOf(words, device, "server-1");
      const { saveCreation } = tools.backend;
      tools.backend.edge = async () => ({ items: [{ id: "server-1", name: account.name, profile: account }] });
      tools.backend.saveCreation = (request) => {
        account = request.fields as typeof account;
        return saveCreation(request);
      };
      await savePersona({ ...tools, now: () => new Date(time) });
      return device.read(PERSONAS_KEY) ?? "";
    };
    // Joins the stored personas of two devices. The test calls it in both orders, since the result
    // must not depend on which device comes first.
    const joined = (own: string, theirs: string) => JSON.parse(join(PERSONAS_KEY, own, theirs)?.value ?? "{}").personas;
    // The phone saves first but with the later time, 2000 against 1000. If the times alone
    // decided, the laptop's "Patched." would lose to the phone's older save.
    const phone = await savedAt(2000, { appearance: "Taller." });
    // The laptop's clock is slow.
    const laptop = await savedAt(1000, { style: "Patched." });
    const both = { name: "Ann", appearance: "Taller.", style: "Patched." };
    expect([[account], joined(phone, laptop), joined(laptop, phone)]).toMatchObject([[both], [both], [both]]);

    // The tablet changes a field that the phone has changed, so the phone's version is kept as a copy.
    const tablet = await savedAt(3000, { appearance: "Small." });
    // The tablet started from "Tall." and found "Taller." in the account. Its own "Small." differs
    // from that, so saving would lose the phone's text. The laptop's style is no conflict and
    // needs no further copy.
    expect(JSON.parse(tablet).personas).toMatchObject([{ appearance: "Small." }, { appearance: "Taller." }]);
    expect(joined(laptop, tablet)).toMatchObject([{ ...both, appearance: "Small." }, { name: "Ann (Copy)" }]);
  });

  // Both cases must end alike: the other version may be found in the account alone, or may have
  // replaced the persona on this device while the draft was open.
  describe.each([
    ["is only in the account", false],
    ["has reached this device, too", true],
  ])("what another device has saved since the draft was started, and %s", (_, isHere) => {
    const ann = { id: "server-1", name: "Ann", appearance: "Tall.", image: "https://pictures.example/0.png" };
    const image = "https://pictures.example/2.png";

    it.each([
      [
        "is kept as a copy if both have changed the same field",
        { appearance: "Small." },
        { appearance: "Taller." },
        true,
      ],
      ["is kept as a copy if both have changed the picture", { image: PICTURE }, { image }, true],
      ["is merged if the draft has other changes", { appearance: "Small." }, { style: "Patched.", image }, false],
      ["needs no copy if both have the same text", { appearance: "Taller." }, { appearance: "Taller." }, false],
    ])("%s", async (_, { image: picture, ...words }: Record<string, string>, theirs, isKept) => {
      const { tools, device, draft } = savingOf(
        words,
        deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas: [ann] }) }),
        ann.id,
      );
      if (picture) draft.changePicture(picture);
      // `ann` has no time of its own, so this date marks the other version as a different save. It
      // is still older than the clock of `savingOf`.
      const other = { ...ann, ...theirs, updated: "1969-12-31" };
      tools.backend.edge = async () => ({ items: [{ ...other, image_url: other.image, profile: other }] });
      // Written after the draft was started, so the draft still has to know the version that it
      // began with. Compared with the device's present version, the other device's change would go
      // unnoticed.
      if (isHere) device.write(PERSONAS_KEY, JSON.stringify({ personas: [other] }));
      await savePersona(tools);
      // The draft's words come last because they win over the other device's. Its picture is
      // expected as `ADDRESS`, since the data has been uploaded by then.
      const saved = { ...theirs, ...words, ...(picture && { image: ADDRESS }) };
      // `toMatchObject` also compares the length of arrays, so a copy that isn't expected makes
      // this fail.
      expect(keptIn(device).personas).toMatchObject([saved, ...(isKept ? [{ ...theirs, name: "Ann (Copy)" }] : [])]);
    });
  });

  it.each([
    ["while the page is open, before anything is changed", false, false],
    ["after a change, before the page is opened again", true, true],
  ])(
    "an edit still saves the whole persona after another device has deleted it: %s",
    async (_, isWritten, opensAnew) => {
      const ann = {
        ...{ id: "server-1", name: "Ann", appearance: "Tall.", notes: "Hums.", image: ADDRESS, favorite: true },
        profile: { identity: { birthday: "12 October" } },
      };
      const device = deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas: [ann] }) });
      const open = savingOf(isWritten ? { style: "Patched." } : {}, device, ann.id);
      // `savingOf` has called `enter` even without words. Discarding brings the draft back to
      // where nothing has been changed.
      if (!isWritten) open.draft.discard();
      // Reads the persona while the device still has it, as an open page would. The result isn't
      // needed here, but in the first case nothing else has read the draft's data before the
      // persona is deleted.
      open.draft.data();
      device.write(PERSONAS_KEY, JSON.stringify({ personas: [] }));
      // The first case goes on with the same draft object. The second looks the draft up again, so
      // the persona's other fields must come from what was stored with the draft.
      const { tools, draft, sent } = opensAnew ? savingOf({}, device, ann.id) : open;
      draft.enter(new Map([["style", "Patched."]]), ROUTE);
      expect([draft.data(), draft.picture()]).toMatchObject([{ name: "Ann", appearance: "Tall." }, ADDRESS]);
      await savePersona(tools);
      // The request must carry the whole persona, down to the birthday in the profile. If it had
      // just the style, the account would end up with a persona without name or text.
      expect([sent.map(({ fields }) => fields), keptIn(device).personas]).toMatchObject([
        [{ ...ann, style: "Patched." }],
        [{ ...ann, style: "Patched." }],
      ]);
      expect(listDrafts(device)).toEqual([]);
    },
  );

  // The draft started from "Hums.", so that text is replaced knowingly and gets no copy. The
  // page's two later texts were written after that, and each must survive on its own.
  it("notes from the persona's page are kept as copies when an edit replaces them, even between two attempts", async () => {
    const ann = { id: "server-1", name: "Ann", notes: "Hums." };
    const device = deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas: [ann] }) });
    const { tools } = savingOf({ notes: "Sings." }, device, ann.id);
    const { saveCreation } = tools.backend;
    for (const [notes, isConnected] of [
      ["Whistles.", false],
      ["Counts ships.", true],
    ] as const) {
      changeJson(device, PERSONAS_KEY, readPersonaStore, (store) => store && writeText(ann.id, "notes", notes)(store));
      // The first attempt fails without reaching the account. "Whistles." must still be kept,
      // although "Counts ships." has taken its place on the device by the time the second attempt
      // succeeds.
      tools.backend.saveCreation = isConnected ? saveCreation : () => Promise.reject(new TypeError("Failed to fetch"));
      await savePersona(tools).catch(() => {});
    }
    expect(keptIn(device).personas).toMatchObject([
      { notes: "Sings." },
      { name: "Ann (Copy)", notes: "Whistles." },
      { name: "Ann (Copy)", notes: "Counts ships." },
    ]);
  });

  it("newer notes from the persona's page replace older ones, on the device and in the account", () => {
    const older = readPersona({ id: "server-1", name: "Ann", notes: "Hums.", hasOwnNotes: true, updated: "1" });
    const store = { personas: [older], defaultId: null, recent: [] };
    const [newer = older] = writeText(older.id, "notes", "Sings.")(store).personas;
    // The time "2" differs from the device's "1", so `latestVersion` can't treat both as the same
    // save and has to decide which notes replaced which.
    const inAccount = (persona: LocalPersona) =>
      mapPersona({ id: older.id, name: "Ann", profile: { ...persona, updated: "2" } });
    // Here the device has the newer notes, and below the account has them. Both must give
    // "Sings.", although the account's time is the later one in either case.
    expect(latestVersion(newer, [inAccount(older)]).notes).toBe("Sings.");
    expect(latestVersion(older, [inAccount(newer)]).notes).toBe("Sings.");
  });

  it("no copy is kept of what the same draft has sent before, when its answer was lost", async () => {
    const ann = { id: "server-1", name: "Ann", appearance: "Tall." };
    const device = deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas: [ann] }) });
    const { tools, draft, loseAnswer, whileSending } = savingOf(
      { name: "Anna ", appearance: "Small." },
      device,
      ann.id,
    );
    draft.changePicture(PICTURE);
    // The account gets "Small." and the picture, but the draft isn't told. To the next attempt,
    // the account's version looks as if someone else had changed it.
    loseAnswer();
    await expect(savePersona(tools)).rejects.toThrow();
    whileSending(() => {});
    draft.enter(new Map([["appearance", "Tiny."]]), ROUTE);
    draft.changePicture("");
    // The account now has "Small." where the draft began with "Tall.", and the draft says "Tiny.".
    // `losesChanges` also looks in `tried.data`, where it finds "Small." as the draft's own, so no
    // copy is made. The empty picture must win over the uploaded one.
    await savePersona(tools);
    expect(keptIn(device).personas).toMatchObject([{ name: "Anna", appearance: "Tiny.", image: "" }]);
    expect(listDrafts(device)).toEqual([]);
  });

  it.each([
    ["a new persona", ""],
    ["a persona of the account", "server-1"],
  ])("changes made during the save are kept as an edit of the saved persona: %s", async (_, id) => {
    const personas = id ? [{ id, name: "Ann" }] : [];
    const saving = savingOf({ name: "Mira" }, deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas }) }), id);
    saving.whileSending(() => {
      saving.draft.enter(new Map([["backstory", "One more thing."]]), ROUTE);
      saving.draft.changePicture(PICTURE);
    });
    await savePersona(saving.tools);
    // The name has been saved, so it must be gone from the draft, and `toEqual` would fail if it
    // were still there. The draft of the new persona has also moved to the id from the server. The
    // backstory appears twice because the profile has the same fact under a name of its own.
    expect(listDrafts(saving.device).map(({ place, now, picture }) => [place, now().data, picture()])).toEqual([
      [
        "server-1",
        { backstory: "One more thing.", profile: { life_history: { background: "One more thing." } } },
        PICTURE,
      ],
    ]);
  });

  // The persona was number 5 before it got its id from the server, so there can be a draft under
  // each. The one at "5" is saved, but what was written meanwhile can't move to "server-1", where
  // it would overwrite the other draft. It has to stay at "5".
  it("two edits of the same persona don't replace each other's text", async () => {
    const personas = [{ id: "server-1", formerId: 5, name: "Ann" }];
    const device = deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas }) });
    for (const place of ["5", "server-1"]) {
      draftAt(device, place).enter(new Map([["appearance", `Written at ${place}.`]]), ROUTE);
    }
    const saving = savingOf({ name: "Mira" }, device, "5");
    saving.whileSending(() => void saving.draft.enter(new Map([["appearance", "Tall."]]), ROUTE));
    await savePersona(saving.tools);
    expect(new Map(listDrafts(device).map(({ place, now }) => [place, now().data.appearance]))).toEqual(
      new Map([
        ["5", "Tall."],
        ["server-1", "Written at server-1."],
      ]),
    );
  });

  it("a picture that was chosen during the save is kept", async () => {
    const saving = savingOf({ name: "Mira" });
    saving.whileSending(() => void saving.draft.changePicture(PICTURE));
    await savePersona(saving.tools);
    expect(listDrafts(saving.device).map(({ place, picture }) => [place, picture()])).toEqual([["server-1", PICTURE]]);
  });

  it("a new persona doesn't replace the main one", async () => {
    const personas = [{ id: "server-0", name: "Ann" }];
    const device = deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas, defaultId: "server-0" }) });
    await savePersona(savingOf({ name: "Mira" }, device).tools);
    expect(keptIn(device)).toMatchObject({ defaultId: "server-0", personas: [{}, { name: "Mira" }] });
  });

  // Both failures leave it open whether the server has stored the persona, so they must give the
  // same message and lead to the same recovery.
  describe.each([
    ["a new persona", "", [], ""],
    ["a copy that was only on the device", "5", [{ id: 5, name: "Mira (Copy)", created: "then" }], "Later."],
  ])("a persona is only created once if answers are lost: %s", (_, id, personas, notes) => {
    async function lostTwice() {
      const saving = savingOf({ name: "Mira" }, deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas }) }), id);
      for (const failure of [undefined, new DOMException("No answer.", "TimeoutError")]) {
        saving.loseAnswer(failure);
        await expect(savePersona(saving.tools)).rejects.toThrow("The server did not confirm your Persona.");
      }
      saving.whileSending(() => {});
      // This changes something in the second case alone, as the first has no persona 5. That is
      // why the expected notes are empty there.
      changeJson(saving.device, PERSONAS_KEY, readPersonaStore, (s) => s && writeText(5, "notes", "Later.")(s));
      return saving;
    }

    it.each([
      ["when it is saved again", savePersona],
      ["when the page is opened again", findUnconfirmedSave],
    ])("%s", async (_, again) => {
      const { tools, sent, device } = await lostTwice();
      expect(await again(tools)).toBe("server-1");
      // No answer has told the device the id, yet the second request must name it. Otherwise the
      // account would get "server-2".
      expect(sent.slice(0, 2)).toMatchObject([{ remote: false }, { remote: true, id: "server-1" }]);
      expect(keptIn(device).personas).toMatchObject([{ id: "server-1", name: "Mira", notes }]);
      expect(listDrafts(device)).toEqual([]);
    });
  });

  it("a second attempt keeps what another app has added to the new persona", async () => {
    const { tools, sent, loseAnswer, whileSending } = savingOf({ name: "Mira" });
    loseAnswer();
    await expect(savePersona(tools)).rejects.toThrow();
    whileSending(() => {});
    // Acts as the other app: `sent[0].fields` is the very object that the account holds, so the
    // next list from `edge` includes the moon.
    Object.assign(sent[0]?.fields ?? {}, { moon: "full" });
    await savePersona(tools);
    expect(sent[1]).toMatchObject({ id: "server-1", fields: { name: "Mira", moon: "full" } });
  });

  it("a copy that two devices have saved becomes two personas, and neither replaces the other", async () => {
    const copy = { id: 5, name: "Mira (Copy)" };
    const device = deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas: [copy] }) });
    const { tools, loseAnswer } = savingOf({ name: "Mira" }, device, "5");
    loseAnswer();
    await expect(savePersona(tools)).rejects.toThrow();
    // The other device has saved the same copy under another id, and its version takes the copy's
    // place here. The unconfirmed "server-1" comes from the same number 5 but must be added beside
    // it, not written over it.
    const theirs = { id: "server-9", formerId: 5, name: "Mirabel" };
    device.write(PERSONAS_KEY, JSON.stringify({ personas: [theirs] }));
    await findUnconfirmedSave(tools);
    expect(keptIn(device).personas).toMatchObject([theirs, { id: "server-1", name: "Mira" }]);
  });

  it("text written during a save doesn't replace text from another device that the member hasn't seen", async () => {
    const ann = { id: "server-1", name: "Ann" };
    const device = deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas: [ann] }) });
    const { tools, draft, whileSending } = savingOf({ style: "Patched." }, device, ann.id);
    let account: Record<string, unknown> = { ...ann, appearance: "Tall.", updated: "1969" };
    tools.backend.edge = async () => ({ items: [{ ...ann, profile: account }] });
    const { saveCreation } = tools.backend;
    tools.backend.saveCreation = (request) => {
      account = request.fields as typeof account;
      return saveCreation(request);
    };
    // The member writes "Small." while the page still shows no appearance. The save then brings
    // "Tall." to the device, but the draft mustn't count that as seen, or the second save would
    // replace it without a copy.
    whileSending(() => void draft.enter(new Map([["appearance", "Small."]]), ROUTE));
    await savePersona(tools);
    whileSending(() => {});
    await savePersona({ ...tools, draft: findDraft(device, ann.id) });
    expect(keptIn(device).personas).toMatchObject([{ appearance: "Small." }, { appearance: "Tall." }]);
  });

  it("a copy that another tab has saved is updated, not created again", async () => {
    const device = deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas: [{ id: 5, name: "Mira (Copy)" }] }) });
    const { tools, sent } = savingOf({ appearance: "Tall." }, device, "5");
    // Looked up before the save, like the draft in a tab that was already open. It still belongs
    // to number 5 when the other draft turns that persona into "server-1".
    const draft = findDraft(device, "5");
    await savePersona(tools);
    draft.enter(new Map([["style", "Patched."]]), ROUTE);
    await savePersona({ ...tools, draft });
    expect(sent).toMatchObject([{ remote: false }, { remote: true, id: "server-1" }]);
    expect(keptIn(device).personas).toMatchObject([{ id: "server-1", appearance: "Tall.", style: "Patched." }]);
    // The old number now leads to the saved persona, so an address that still has it opens the
    // right draft.
    expect(findDraft(device, "5").place).toBe("server-1");
    // A copy of the persona is another persona.
    const copyAlone = (store: PersonaStore) => remove("server-1")(duplicate("server-1", new Date(9))(store));
    // Leaves just the duplicate of the persona on the device. It must not answer to the number 5
    // as well, or an edit meant for the original would end up in the copy.
    changeJson(device, PERSONAS_KEY, readPersonaStore, (store) => store && copyAlone(store));
    expect(findDraft(device, "5").place).toBe("");
  });

  it("notes from the persona's page are added to those of an unconfirmed save, and no draft is left", async () => {
    const personas = [{ id: 5, name: "Mira (Copy)", notes: "Hums." }];
    const device = deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas }) });
    const { tools, loseAnswer } = savingOf({ notes: "Sings." }, device, "5");
    loseAnswer();
    await expect(savePersona(tools)).rejects.toThrow();
    changeJson(device, PERSONAS_KEY, readPersonaStore, (s) => s && writeText(5, "notes", "Counts ships.")(s));
    await findUnconfirmedSave(tools);
    // The account's notes come first and the page's follow, the order in which `latestNotes` joins
    // them. "Hums." is gone because the draft had replaced it.
    expect(keptIn(device).personas).toMatchObject([{ id: "server-1", notes: "Sings.\n\nCounts ships." }]);
    expect(listDrafts(device)).toEqual([]);
  });

  it("a picture that was chosen after an unconfirmed save stays in the draft, even if it has been uploaded", async () => {
    const { tools, draft, loseAnswer, device } = savingOf({ name: "Mira" });
    loseAnswer();
    await expect(savePersona(tools)).rejects.toThrow("did not confirm");
    draft.changePicture(PICTURE);
    // This attempt uploads the picture but fails before the account is changed. The account's
    // version therefore still has no picture, while the draft already has the address.
    const lost = { ...tools.backend, saveCreation: () => Promise.reject(new TypeError("Failed to fetch")) };
    await expect(savePersona({ ...tools, backend: lost })).rejects.toThrow("did not confirm");
    await findUnconfirmedSave(tools);
    expect(keptIn(device).personas).toMatchObject([{ id: "server-1", image: "" }]);
    // The unconfirmed save is settled without the picture, so the draft must remain to hold it.
    expect(listDrafts(device).map((each) => each.picture())).toEqual([ADDRESS]);
  });

  it("a persona isn't stored for another member who has signed in since", async () => {
    const late = savingOf({ name: "Mira" });
    // The owner changes after the account has stored the persona. Its answer must then leave no
    // trace on the device, neither a stored persona nor a `savedAs` in the draft.
    late.whileSending(() => void late.device.write(OWNER_KEY, "other"));
    await expect(savePersona(late.tools)).rejects.toThrow("the account you just left");
    expect([late.device.read(PERSONAS_KEY), late.draft.now().savedAs]).toEqual([null, undefined]);

    const early = savingOf({ name: "Mira" });
    early.draft.changePicture(PICTURE);
    // Here the member signs out during the upload, before anything is sent. The draft must keep
    // the picture's data, because an address from the account just left would be of no use to the
    // next attempt.
    early.tools.backend.uploadImage = async () => {
      early.tools.backend.user = () => null;
      return ADDRESS;
    };
    await expect(savePersona(early.tools)).rejects.toThrow("Your account changed.");
    expect([early.sent, early.draft.picture()]).toEqual([[], PICTURE]);
  });

  it("says that the device is full, and a second attempt updates the same persona", async () => {
    // The account accepts the persona, but the device has no room to store the result. The second
    // attempt must still know of the first, hence `remote: true`, or each try would create one
    // more persona.
    const saving = savingOf({ name: "Mira" }, deviceOf({}, 400));
    await expect(savePersona(saving.tools)).rejects.toThrow("enough space");
    await expect(savePersona(saving.tools)).rejects.toThrow("enough space");
    expect(saving.sent.map(({ remote }) => remote)).toEqual([false, true]);
  });
});

// An empty refusal means that the persona may be saved. A missing age passes, and so does "18+",
// while an age in words is refused because no number can be read from it.
it.each([
  [{ name: " " }, "advanced", "Add a name before saving."],
  [{ name: "M", age: "17" }, "simple", "Persona ages must be 18 or older."],
  [{ name: "M", age: "17 years" }, "advanced", "Persona must be at least 18."],
  [{ name: "M", age: "sixteen" }, "advanced", "Specify an adult age (18+)."],
  [{ name: "M", age: "18+" }, "advanced", ""],
  [{ name: "M" }, "simple", ""],
] as const)("%j is refused with %j: %s", (data, mode, refusal) => {
  expect(refusalOf(data, mode)).toBe(refusal);
});
