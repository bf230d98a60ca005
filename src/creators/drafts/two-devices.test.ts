/*
 * Puts one or two in-memory devices of a member in front of a fake account and checks what the
 * account, the open draft and My Drafts hold after their versions meet. The rows of the account
 * are the state that devices share; each device has its own stores, draft and desk. Nothing
 * travels between devices by itself: a test copies store keys, and which keys it copies, and when,
 * decides the case it covers. Tests also move the clock, make the backend fail or change a row
 * directly, and then read the news that a save or catch-up returns.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import { writtenAt } from "../../backend/cloud-sync/versions";
import { createAccountData, OWNER_KEY } from "../../backend/transport/account-data";
import { mapItem } from "../../backend/transport/records";
import { isPictureData } from "../../kit/address";
import { memoryStore } from "../../kit/memory-store";
import { type Fields, parseJson, recordOf, recordsOf, textOf } from "../../kit/read";
import type { Store } from "../../kit/storage";
import { renameDraft } from "../../library/drafts/draft-entries";
import { characterDesk, characterDraft, SAVED_CHARACTERS_KEY } from "../character/draft";
import { savePendingCharacters } from "../character/pending";
import { saveCharacter } from "../character/save";
import { keepCharacter, storedCharacter } from "../character/stored";
import { creationsOf, openCreation } from "../creations/creations";
import {
  isChangedSinceSaved,
  SAVED_ADVANCED_KEY,
  scenarioDesk,
  scenarioDraft,
  storedScenario,
} from "../scenario/draft";
import { keepScenario, saveScenario } from "../scenario/save";
import { privateCreations } from "../shared/account-creation";
import type { Method } from "../shared/methods";
import type { PrivateSave } from "../shared/private-save";

/** A member's account. */
function account() {
  // The array keeps its identity for the whole test. The edge call returns this very array and a
  // save edits it in place, so a test can alter a row and the next save meets the altered one.
  const rows: Fields[] = [];
  const backend = {
    user: () => ({ id: "member" }),
    // Whatever is uploaded gets the same address, so a test can tell an uploaded picture (FACE)
    // from one that is still image data on the device.
    uploadImage: async () => FACE,
    edge: async () => rows,
    // The default applies when a request has no id. The first save into an empty account therefore
    // becomes "server-1", the id that many tests look up, and a second new creation becomes
    // "server-2".
    async saveCreation({ id = `server-${rows.length + 1}`, ...request }: Fields) {
      const image = isPictureData(textOf(request.image)) ? FACE : request.image;
      const payload = { ...(request.fields as Fields), image_url: image, mode: request.mode };
      const row = { id, item_type: request.kind, title: request.name, summary: request.description, payload };
      // The row with the same id is dropped and the new one goes to the end, so a repeated save
      // doesn't add a row but can change the order: saving server-1 again turns [server-1,
      // server-2] into [server-2, server-1]. The new contents are worked out before splice empties
      // the array.
      rows.splice(0, rows.length, ...rows.filter((each) => each.id !== id), row);
      return { id, image };
    },
  } as unknown as PrivateSave["backend"];
  return { rows, backend };
}
type Account = ReturnType<typeof account>;
type Device = { device: ReturnType<typeof memoryStore> };
const FACE = "https://pictures.example/face";
/**
 * The shared tests run for both kinds, so they sync or remove the saved drafts under both keys
 * instead of asking which kind they have.
 */
const SAVED_KEYS = [SAVED_CHARACTERS_KEY, SAVED_ADVANCED_KEY];
const OTHER_FACE = "https://pictures.example/other-face";

function characterOn({ backend }: Account) {
  // Each call makes fresh stores. Two calls with the same account are thus two devices that share
  // nothing but its rows. The owner on the device has the id that the backend gives for its user,
  // so the device counts as signed in.
  const [device, tab] = [memoryStore({ [OWNER_KEY]: "member" }), memoryStore()];
  const [draft, desk] = [characterDraft(device, "advanced"), characterDesk(device)];
  const save = async () => (await saveCharacter({ backend, device, tab, draft, desk, method: "advanced" })).news;
  // The store key of the saved creations, which tests copy to sync them without the saved drafts.
  // For characters the value is an object with a list in it; for scenarios it is the list itself.
  return { device, draft, desk, save, list: "rerozora-draft" };
}
function scenarioOn({ backend }: Account, form: Method = "advanced") {
  const [device, tab] = [memoryStore({ [OWNER_KEY]: "member" }), memoryStore()];
  const [draft, desk] = [scenarioDraft(device, form), scenarioDesk(device)];
  const save = async () => (await saveScenario({ backend, device, tab, draft, desk, form })).news;
  return { device, draft, desk, save, list: "rerozora-scenarios" };
}

// Several tests set the system time. Without this reset, a later test would begin with their
// clock, and versions are compared by the times they were written.
afterEach(() => void vi.useRealTimers());

/**
 * Drafts take their changes as a map from a field's path, such as "fields.lore.species", to the
 * text entered there.
 */
const words = (entered: Fields) => new Map(Object.entries(entered));
/** Syncs everything from one device to the other. */
function copyTo(other: Device, one: Device): void {
  // Values under the same key are overwritten, and keys that only the other device has stay. This
  // copies pictures and the open draft, too; tests in which those don't arrive write the keys one
  // by one.
  for (const [key, text] of Object.entries(one.device.all())) other.device.write(key, text);
}

// Every test in this block runs once per kind. The paths in `first` and `second` are two separate
// fields, so a test can have devices change the same field, which makes their versions clash, or
// add to a version in another field.
describe.each([
  {
    ...{ kind: "character", on: characterOn, first: "fields.lore.species", second: "fields.lore.powers" },
    // Opens the creation from this device's own list, as a member would from My Creations. It
    // relies on the id "server-1", so it suits tests whose first save made the creation.
    edit: (device: Store) => characterDesk(device).edit(storedCharacter(device, { id: "server-1" }) ?? {}),
    simpleDraft: (device: Store) => characterDraft(device, "simple"),
    renamed: { title: "Mira Vane", fields: { identity: { full_name: "Mira Vane" } } },
    summaryField: "description",
    listed: keepCharacter,
  },
  {
    ...{ kind: "scenario", on: scenarioOn, first: "premise", second: "carry.opening" },
    edit: (device: Store) => scenarioDesk(device).edit(storedScenario(device, { id: "server-1" }) ?? {}),
    simpleDraft: (device: Store) => scenarioDraft(device, "simple"),
    renamed: { title: "Mira Vane" },
    summaryField: "summary",
    listed: keepScenario,
  },
])("a $kind on two devices", ({ on, first, second, edit, simpleDraft, renamed, summaryField, listed }) => {
  // The phone saves before everything is copied, so both devices start from the same saved
  // version, with "elf" in the first field, and one row in the account. Whatever a test changes
  // afterwards is built on that version.
  async function begun() {
    const shared = account();
    const [phone, laptop] = [on(shared), on(shared)];
    phone.draft.change(words({ title: "Mira", [first]: "elf" }));
    await phone.save();
    copyTo(laptop, phone);
    return { shared, phone, laptop };
  }
  // Reads the draft inside each row's payload and not the row's own title or summary, which
  // another app can change without touching the draft.
  const saved = ({ rows }: Account) => JSON.stringify(rows.map(({ payload }) => (payload as Fields).creatorDraft));

  // Only the list of creations reaches the phone, and the phone has changed nothing since its
  // save, so the laptop's version may replace the open draft.
  it("is updated to the version that another device has saved, until it is changed here", async () => {
    const { shared, phone, laptop } = await begun();
    laptop.draft.change(words({ [first]: "half-elf" }));
    laptop.desk.changePicture("data:image/png;base64,AAAA");
    expect(await laptop.save()).toBe("");
    phone.device.write(phone.list, laptop.device.read(laptop.list) ?? "");
    // The first call takes over the laptop's version and reports it. The second must find nothing
    // new, or the member would be told about the same version again and again.
    expect([phone.desk.catchUp(), phone.desk.catchUp()]).toEqual(["newer", ""]);
    expect([phone.desk.picture(), JSON.stringify(phone.draft.now())]).toEqual([
      FACE,
      expect.stringContaining("half-elf"),
    ]);
    phone.draft.change(words({ [second]: "tides" }));
    expect(await phone.save()).toBe("");
    expect([shared.rows.length, phone.desk.savedDrafts()]).toEqual([1, []]);
    // Both orders are accepted because the position of the two fields in the JSON isn't what is
    // tested. Both texts have to be there, which shows that the phone's change was added to the
    // laptop's version.
    expect(saved(shared)).toMatch(/half-elf.*tides|tides.*half-elf/);
  });

  // Both devices change the same field of the same saved version, so neither version contains the
  // other. The later save wins in the account, and its device has to keep the losing text.
  it("leaves the other device's version in My Drafts if both have changed it", async () => {
    const { shared, phone, laptop } = await begun();
    laptop.draft.change(words({ [first]: "half-elf" }));
    await laptop.save();
    phone.draft.change(words({ [first]: "dwarf" }));
    expect(await phone.save()).toBe("kept");
    expect(saved(shared)).toContain("dwarf");
    expect(saved(shared)).not.toContain("half-elf");
    for (const key of [SAVED_CHARACTERS_KEY, phone.list]) laptop.device.write(key, phone.device.read(key) ?? "[]");
    // The laptop's half-elf was already saved and not changed since, so it gives way to dwarf. The
    // news is "replaced" and not "newer", because dwarf wasn't written on top of half-elf.
    expect(laptop.desk.catchUp()).toBe("replaced");
    for (const { desk } of [phone, laptop]) expect(JSON.stringify(desk.savedDrafts())).toContain("half-elf");
  });

  it("is in My Drafts only once if a save failed after Save Draft", async () => {
    const shared = account();
    const phone = on(shared);
    phone.draft.change(words({ title: "Mira", [first]: "elf" }));
    phone.desk.saveCopy();
    const { edge } = shared.backend;
    // The save fails on reading the account, after a copy was already stored in My Drafts. The
    // real function is put back below, but no further save follows: the second Save Draft must
    // replace the first copy, not join it.
    shared.backend.edge = () => Promise.reject(new Error("Sign in to continue."));
    await expect(phone.save()).rejects.toThrow();
    shared.backend.edge = edge;
    phone.draft.change(words({ [first]: "half-elf" }));
    phone.desk.saveCopy();
    expect(phone.desk.savedDrafts()).toHaveLength(1);
  });

  it("is no longer in My Drafts once it was saved, even if another device had changed the same draft", async () => {
    const { phone, laptop } = await begun();
    for (const { draft, desk } of [phone, laptop]) {
      // Each device writes its own text into the same field, so the two copies clash once the
      // laptop has saved.
      draft.change(words({ [first]: desk === phone.desk ? "dwarf" : "half-elf" }));
      desk.saveCopy();
    }
    // This extra draft has another id and no ancestors, but the same text as the open one. It has
    // to disappear with the save as well, which leaves just the laptop's half-elf, the one text
    // that the account no longer has.
    phone.desk.addDraft({ ...phone.draft.now(), id: "kept-1", over: [] }, "");
    await laptop.save();
    await phone.save();
    const texts = phone.desk.savedDrafts().map(({ draft }) => JSON.stringify(draft));
    expect(texts).toEqual([expect.stringContaining("half-elf")]);
  });

  it("opens as it was saved once its unsaved changes were deleted in My Drafts", async () => {
    const { phone } = await begun();
    phone.draft.change(words({ [first]: "rubbish" }));
    phone.desk.saveCopy();
    // Deleting the copy has to discard the unsaved text for good. Opening the creation afterwards
    // must go back to the saved "elf" and not pick up "rubbish" from the draft that was still
    // open.
    phone.desk.deleteDraft(phone.desk.savedDrafts()[0]?.draft.id);
    edit(phone.device);
    expect(JSON.stringify(phone.draft.now())).toContain("elf");
  });

  it("can be saved in two tabs at the same moment", async () => {
    const { shared, phone } = await begun();
    phone.draft.change(words({ [first]: "half-elf" }));
    // Taken before the save begins, because an async function runs up to its first await at once
    // and may have stored something by the time it returns. Writing these values back gives the
    // second save the state from before the first.
    const before = Object.entries(phone.device.all()).filter(([key]) => /current|character\.advanced/.test(key));
    const saving = phone.save();
    // The other tab hasn't read what this one has just stored.
    for (const [key, text] of before) phone.device.write(key, text);
    // Both saves send the same text for the same creation. Neither may report another device's
    // version, add a second row or leave a copy in My Drafts.
    expect(await Promise.all([saving, phone.save()])).toEqual(["", ""]);
    expect([shared.rows.length, phone.desk.savedDrafts()]).toEqual([1, []]);
  });

  it("keeps the name and description that another app has given it", async () => {
    const { shared, laptop } = await begun();
    laptop.draft.change(words({ [summaryField]: "Of the sea." }));
    await laptop.save();
    const summary = "Of the lamps.";
    // The summary is set under both names so that one payload serves characters and scenarios. The
    // creator's draft inside the payload stays as it was, so the row and its draft now disagree,
    // and the row's name and summary have to win.
    const payload = { ...recordOf(shared.rows[0]?.payload), description: summary, scenario_description: summary };
    Object.assign(shared.rows[0] ?? {}, { title: "Mira Vane", summary, payload });
    // Closes the draft first, so that the later edit opens the creation from the list with the
    // account's new name and doesn't just continue the open draft.
    laptop.desk.open(null);
    // My Creations stores the account's version on the device.
    for (const creation of privateCreations(shared.rows.map(mapItem))) listed(laptop.device, creation);
    edit(laptop.device);
    laptop.draft.change(words({ [second]: "tides" }));
    expect(await laptop.save()).toBe("");
    expect(shared.rows).toMatchObject([{ title: "Mira Vane", summary }]);
    expect(saved(shared)).toContain("tides");
    // If the draft was changed in the meantime, the other name is in My Drafts.
    Object.assign(shared.rows[0] ?? {}, { title: "Mira Hale" });
    // This time the new name isn't put in the device's list first. The laptop learns of "Mira
    // Hale" during the save, when its own change is already made, so its version goes to the
    // account and the other one to My Drafts.
    laptop.draft.change(words({ [second]: "storms" }));
    expect(await laptop.save()).toBe("kept");
    expect([shared.rows, laptop.desk.savedDrafts()]).toMatchObject([
      [{ title: "Mira Vane" }],
      [{ draft: { title: "Mira Hale" } }],
    ]);
  });

  it("keeps its own picture if another draft is opened during the upload", async () => {
    const shared = account();
    const phone = on(shared);
    phone.draft.change(words({ title: "Mira" }));
    phone.desk.changePicture("data:image/png;base64,AAAA");
    // The upload is the gap in which the open draft can change. The address that comes back
    // belongs to Mira, so it must neither replace Odo's picture nor be saved with his text; Mira
    // stays in My Drafts with her image data.
    shared.backend.uploadImage = async () => {
      phone.desk.open({ id: "odo", title: "Odo" }, OTHER_FACE);
      return FACE;
    };
    await expect(phone.save()).rejects.toThrow("is now open");
    expect(shared.rows).toEqual([]);
    expect(phone.desk.picture()).toBe(OTHER_FACE);
    expect(phone.desk.savedDrafts()).toMatchObject([
      { draft: { title: "Mira" }, picture: "data:image/png;base64,AAAA" },
    ]);
  });

  it("is no longer in My Drafts once it was deleted there, even if its picture wasn't uploaded yet", async () => {
    // Two separate accounts, so the laptop's save doesn't show up in the phone's account. The
    // phone hears of it solely through the list that is copied to it below.
    const [phone, laptop] = [on(account()), on(account())];
    const saveDraft = (name: string) => {
      phone.draft.change(words({ title: "Mira", [first]: name }));
      phone.desk.changePicture("data:image/png;base64,AAAA");
      phone.desk.saveCopy();
      return phone.desk.savedDrafts()[0]?.draft ?? {};
    };
    const copy = saveDraft("elf");
    laptop.desk.open(copy);
    laptop.draft.change(words({ [first]: "half-elf" }));
    await laptop.save();
    // The temporary store holds just the list of creations, so copyTo moves that one key and
    // leaves the phone's open draft and its picture alone.
    copyTo(phone, { device: memoryStore({ [laptop.list]: laptop.device.read(laptop.list) ?? "" }) });
    // The save has removed the draft from My Drafts.
    for (const key of SAVED_KEYS) phone.device.remove(key);
    phone.desk.open(null);
    expect(phone.desk.savedDrafts()).toMatchObject([{ picture: "data:image/png;base64,AAAA" }]);
    // The draft came back to the list because its picture exists nowhere but here. Once the member
    // deletes it, that reason must no longer count: neither closing a draft nor a second round
    // with "dwarf" may bring it back.
    phone.desk.deleteDraft(phone.desk.savedDrafts()[0]?.draft.id);
    edit(phone.device);
    phone.desk.deleteDraft(saveDraft("dwarf").id);
    phone.desk.open(null);
    expect(phone.desk.savedDrafts()).toEqual([]);
  });

  it.each(["", FACE])(
    "keeps a picture that wasn't uploaded yet in place of '%s' when another device saves the draft",
    async (before) => {
      // The phone first saves with the picture from `before`, none or an address, and then picks a
      // new one that stays on the phone. The laptop therefore works with the earlier picture and
      // saves it along with its text.
      const { phone, laptop } = await begun();
      phone.desk.changePicture(before);
      await phone.save();
      phone.desk.changePicture("data:image/png;base64,AAAA");
      phone.desk.saveCopy();
      // Pictures aren't synced.
      for (const [key, text] of Object.entries(phone.device.all()))
        if (!key.includes("picture")) laptop.device.write(key, text);
      laptop.desk.open(laptop.desk.savedDrafts()[0]?.draft ?? null);
      expect(laptop.desk.picture()).toBe(before);
      laptop.draft.change(words({ [second]: "tides" }));
      await laptop.save();
      phone.device.write(phone.list, laptop.device.read(laptop.list) ?? "");
      phone.desk.open(null);
      expect(phone.desk.savedDrafts()).toMatchObject([{ picture: "data:image/png;base64,AAAA" }]);
      edit(phone.device);
      // The result combines both sides: the text comes from the laptop's newer version, while the
      // picture is the phone's, since the laptop never had it and so can't have meant to remove
      // it.
      expect([phone.desk.picture(), JSON.stringify(phone.draft.now())]).toEqual([
        "data:image/png;base64,AAAA",
        expect.stringContaining("tides"),
      ]);
    },
  );

  // Here the laptop picks a picture of its own without having received the phone's. Its copy may
  // win, but the phone holds the sole instance of the first picture and has to keep it in My
  // Drafts.
  it("keeps a picture that another device has replaced without being able to show it", async () => {
    const { phone, laptop } = await begun();
    phone.desk.changePicture("data:image/png;base64,AAAA");
    phone.desk.saveCopy();
    for (const [key, text] of Object.entries(phone.device.all()))
      if (!key.includes("picture")) laptop.device.write(key, text);
    laptop.desk.open(laptop.desk.savedDrafts()[0]?.draft ?? null);
    laptop.desk.changePicture("data:image/png;base64,BBBB");
    laptop.desk.saveCopy();
    expect(laptop.desk.savedDrafts()[0]?.picture).toBe("data:image/png;base64,BBBB");
    for (const key of [...SAVED_KEYS, phone.list]) phone.device.write(key, laptop.device.read(key) ?? "[]");
    phone.desk.catchUp();
    expect(phone.desk.savedDrafts().map(({ picture }) => picture)).toContain("data:image/png;base64,AAAA");
  });

  it("has its uploaded picture on every device, even if the save failed", async () => {
    const { shared, phone, laptop } = await begun();
    phone.desk.changePicture("data:image/png;base64,AAAA");
    phone.draft.change(words({ [second]: "tides" }));
    const { saveCreation } = shared.backend;
    // The upload succeeds and the request after it fails, with the kind of error that fetch gives
    // when the network breaks. By then the draft should refer to FACE, which other devices can
    // show, and no longer to image data.
    shared.backend.saveCreation = () => Promise.reject(new TypeError("Failed to fetch"));
    await expect(phone.save()).rejects.toThrow("did not confirm");
    shared.backend.saveCreation = saveCreation;
    phone.desk.open(null);
    for (const key of SAVED_KEYS) laptop.device.write(key, phone.device.read(key) ?? "[]");
    expect(laptop.desk.savedDrafts()).toMatchObject([{ picture: FACE }]);

    // A minute later, so that the laptop's version has a later time than the phone's attempt. Once
    // it arrives in the phone's list, the phone has nothing of its own left to show in My Drafts.
    vi.setSystemTime(Date.now() + 60_000);
    laptop.draft.change(words({ [first]: "half-elf" }));
    await laptop.save();
    phone.device.write(phone.list, laptop.device.read(laptop.list) ?? "");
    for (const key of SAVED_KEYS) phone.device.remove(key);
    expect(phone.desk.savedDrafts()).toEqual([]);
  });

  it("keeps its picture if the device has no room for the picture's address", async () => {
    const shared = account();
    const { device, draft, desk, save } = on(shared);
    draft.change(words({ title: "Mira" }));
    desk.changePicture("data:image/png;base64,AAAA");
    shared.backend.uploadImage = async () => {
      // The second argument limits the store to the length of the keys and values it already has.
      // The address has 29 characters and the image data 26, so even swapping one for the other
      // needs more room than there is.
      const full = memoryStore(device.all(), Object.entries(device.all()).flat().join("").length);
      // The draft and the desk already hold this device object, so its methods are replaced in
      // place; a new object would leave them writing to the roomy store.
      Object.assign(device, full);
      return FACE;
    };
    await expect(save()).rejects.toThrow("enough space");
    expect(desk.picture()).toBe("data:image/png;base64,AAAA");
  });

  it("can be saved on a device that is full of its picture, and leaves the device with room", async () => {
    const shared = account();
    const { device, draft, desk, save } = on(shared);
    draft.change(words({ title: "Mira" }));
    // Here the picture takes up 40,022 characters and its address 29. Storing the address frees
    // the room that the rest of the save needs, and the second round shows that it stays free.
    desk.changePicture(`data:image/png;base64,${"A".repeat(40_000)}`);
    Object.assign(device, memoryStore(device.all(), Object.entries(device.all()).flat().join("").length));
    for (const text of ["elf", "half-elf"]) {
      draft.change(words({ [first]: text }));
      expect([await save(), desk.picture()]).toEqual(["", FACE]);
      expect(saved(shared)).toContain(text);
    }
  });

  it("keeps what was typed just before its first save was answered", async () => {
    const shared = account();
    const { draft, save } = on(shared);
    draft.change(words({ title: "Mira" }));
    const { saveCreation } = shared.backend;
    shared.backend.saveCreation = (request) => {
      // The text arrives while the request is under way, so the version sent doesn't contain it.
      // Handling the answer must not put the sent version over the text in the open draft.
      draft.note(words({ [first]: "elf" }));
      return saveCreation(request);
    };
    await save();
    expect(JSON.stringify(draft.now())).toContain("elf");
  });

  it("has the version before among its ancestors after any number of saves", async () => {
    const shared = account();
    const phone = on(shared);
    phone.draft.change(words({ title: "Mira" }));
    let before: unknown;
    // Each version's list of ancestors has to include the time of the one directly before it.
    // Forty rounds show that this holds as the history grows, so that a device with the previous
    // version can still see that the new one continues it.
    for (let count = 0; count < 40; count += 1) {
      phone.draft.change(words({ [first]: `elf ${count}` }));
      await phone.save();
      const { creatorDraft } = recordOf(shared.rows[0]?.payload);
      const { over } = recordOf(creatorDraft);
      if (before) expect(over).toContain(before);
      before = writtenAt(creatorDraft);
    }
  });

  it("keeps its new picture if the one before was sent in a save that failed", async () => {
    const shared = account();
    const phone = on(shared);
    phone.draft.change(words({ title: "Mira" }));
    phone.desk.changePicture("data:image/png;base64,AAAA");
    const { saveCreation } = shared.backend;
    shared.backend.saveCreation = () => Promise.reject(new TypeError("Failed to fetch"));
    await expect(phone.save()).rejects.toThrow("did not confirm");
    shared.backend.saveCreation = saveCreation;
    // The failed save had already uploaded the first picture. That address must not come back when
    // the draft is closed and opened again from My Drafts; the picture chosen last stays.
    phone.desk.changePicture(OTHER_FACE);
    phone.desk.open(null);
    const [left] = phone.desk.savedDrafts();
    phone.desk.open(left?.draft ?? {}, left?.picture);
    expect(phone.desk.savedDrafts()).toMatchObject([{ picture: OTHER_FACE }]);
  });

  it("keeps a picture that was added after another device had opened it", async () => {
    const shared = account();
    const [phone, laptop] = [on(shared), on(shared)];
    // Copies the saved drafts and the list of creations, but not what is stored under other keys,
    // and then opens on the laptop whatever its My Drafts shows.
    const sync = () => {
      for (const [key, text] of Object.entries(phone.device.all()))
        if (/drafts/i.test(key) || key === phone.list) laptop.device.write(key, text);
      for (const { draft, picture } of laptop.desk.savedDrafts()) laptop.desk.open(draft, picture);
    };
    phone.draft.change(words({ title: "Mira", [first]: "elf" }));
    phone.desk.saveCopy();
    sync();
    laptop.desk.open(null);
    phone.desk.changePicture("data:image/png;base64,AAAA");
    await phone.save();
    phone.desk.saveCopy();
    sync();
    laptop.draft.change(words({ [second]: "tides" }));
    await laptop.save();
    // The laptop first opened the draft when it had no picture. Its save must still carry the
    // picture that the phone added afterwards, and not empty it in the account.
    expect(shared.rows).toMatchObject([{ payload: { image_url: FACE } }]);
  });

  it.each([
    [true, "is replaced by the other device's newer version"],
    [false, "stays, and the other device's version goes to My Drafts"],
  ])("whose save got no answer (it arrived: %s) %s", async (hasArrived) => {
    const { shared, phone, laptop } = await begun();
    const { saveCreation } = shared.backend;
    shared.backend.saveCreation = async (request) => {
      // In both cases the phone gets the same error and can't know whether its version was stored.
      // It finds out from the account's rows at its next save.
      if (hasArrived) await saveCreation(request);
      throw new TypeError("Failed to fetch");
    };
    phone.draft.change(words({ [first]: "half-elf" }));
    phone.desk.changePicture("data:image/png;base64,AAAA");
    await expect(phone.save()).rejects.toThrow("did not confirm");
    shared.backend.saveCreation = saveCreation;

    vi.setSystemTime(Date.now() + 60_000);
    // If the phone's version has arrived, this save lets the laptop take it up, so "dwarf" is
    // written on top of "half-elf" and is simply newer for the phone. If not, "dwarf" builds on
    // the first version, and the two have forked.
    await laptop.save();
    laptop.draft.change(words({ [first]: "dwarf" }));
    laptop.desk.changePicture(OTHER_FACE);
    await laptop.save();
    expect(await phone.save()).toBe(hasArrived ? "newer" : "kept");
    expect(saved(shared)).toContain(hasArrived ? "dwarf" : "half-elf");
    expect(phone.desk.picture()).toBe(hasArrived ? OTHER_FACE : FACE);
  });

  it("isn't saved over another device's version if this device has no room to keep that one", async () => {
    const { shared, phone, laptop } = await begun();
    laptop.draft.change(words({ [first]: "half-elf" }));
    await laptop.save();
    phone.draft.change(words({ [second]: "tides" }));
    const { read, write } = phone.device;
    // Refuses each text that is longer than what its key holds, and reports false as a full store
    // would. Shorter or equal texts are still written, so the device isn't broken, it just can't
    // grow.
    const full = (key: string, text: string) => text.length <= (read(key) ?? "").length && write(key, text);
    Object.assign(phone.device, { write: full });
    // The laptop's version would be lost if it were overwritten before the phone has stored it.
    // The save therefore has to stop first, with the account unchanged and the phone's own text
    // still in the open draft.
    await expect(phone.save()).rejects.toThrow("enough space for both");
    expect(saved(shared)).toContain("half-elf");
    expect(JSON.stringify(phone.draft.now())).toContain("tides");
  });

  it("leaves the replaced version in My Drafts, even if a draft there contains the same text", async () => {
    const { phone, laptop } = await begun();
    laptop.draft.change(words({ [first]: "half-elf" }));
    await laptop.save();
    laptop.draft.change(words({ [second]: "tides" }));
    // This draft has the creation's id and contains "half-elf" along with the laptop's unsaved
    // "tides". It isn't the version that the phone's save replaces, so that one has to be added
    // beside it, which makes two.
    phone.desk.addDraft({ ...laptop.draft.now(), id: "server-1" }, laptop.desk.picture());
    phone.draft.change(words({ [first]: "dwarf" }));
    await phone.save();
    expect(phone.desk.savedDrafts().filter(({ draft }) => JSON.stringify(draft).includes("half-elf"))).toHaveLength(2);
  });

  it("keeps the text that was added here while another device saved the same draft", async () => {
    const shared = account();
    const [phone, laptop] = [on(shared), on(shared)];
    // Opens the top draft of My Drafts with its picture, and does nothing if the list is empty.
    const resume = () =>
      phone.desk
        .savedDrafts()
        .slice(0, 1)
        .map(({ draft, picture }) => phone.desk.open(draft, picture));
    laptop.draft.change(words({ title: "Mira", [first]: "elf" }));
    laptop.desk.saveCopy();
    copyTo(phone, laptop);
    resume();
    await laptop.save();
    laptop.desk.saveCopy();
    // The saved drafts are synced before the list of saved creations.
    for (const [key, text] of Object.entries(laptop.device.all()))
      if (/drafts/i.test(key)) phone.device.write(key, text);
    phone.draft.change(words({ [second]: "tides" }));
    // The phone has added "tides" to a draft that the laptop has since turned into a saved
    // creation. Closing and resuming it must not swap the phone's text for the laptop's copy.
    phone.desk.open(null);
    resume();
    await phone.save();
    expect(saved(shared)).toContain("tides");
  });

  it("doesn't mention other devices if only this one has changed it", async () => {
    const { phone } = await begun();
    expect([phone.desk.open(null), edit(phone.device)]).toEqual([true, true]);
    // An emptied field counts as one that was never filled in.
    phone.draft.change(words({ [second]: "" }));
    phone.draft.change(words({ [second]: "tides" }));
    // A change through the other form belongs to the same draft. For a character, the new title
    // also has to reach the full name among its fields, which `renamed` checks at the end.
    simpleDraft(phone.device).change(words({ title: "Mira Vane" }));
    // Many copies in a row make a long history on one device. The version in the account must
    // still be recognized as an ancestor; otherwise the save would report "kept" and leave a copy
    // in My Drafts.
    for (let count = 0; count < 40; count += 1) {
      phone.draft.change(words({ [first]: `elf ${count}` }));
      phone.desk.saveCopy();
    }
    expect(await phone.save()).toBe("");
    expect([phone.draft.now(), phone.desk.savedDrafts()]).toMatchObject([renamed, []]);
  });

  it("doesn't come back to My Drafts after it was deleted there, unless it is changed", () => {
    const { draft, desk } = on(account());
    const titles = () => desk.savedDrafts().map((each) => each.draft.title);
    // Saves the open draft to My Drafts and deletes it there, while it stays open in the creator.
    // It returns whether the deletion succeeded.
    const throwAway = (title: string) => {
      draft.change(words({ title }));
      desk.saveCopy();
      return desk.deleteDraft(desk.savedDrafts()[0]?.draft.id);
    };
    // The entries are evaluated from left to right, so the titles are read once after the
    // automatic save and again after the draft is closed. Both are moments at which an open draft
    // could be listed again.
    expect([throwAway("Mira"), desk.saveIfChanged(), titles(), desk.open(null), titles()]).toEqual([
      true,
      true,
      [],
      true,
      [],
    ]);
    throwAway("Odo");
    // A change after the deletion makes it a draft worth keeping again, so the automatic save has
    // to list it under its new title.
    draft.change(words({ title: "Odo Hale" }));
    expect([desk.saveIfChanged(), titles()]).toEqual([true, ["Odo Hale"]]);
  });

  it.each(["here", "on another device"])(
    "is saved with all of its text after its copy was deleted %s",
    async (where) => {
      const { shared, phone } = await begun();
      phone.draft.change(words({ [first]: "half-elf" }));
      phone.desk.saveCopy();
      if (where === "here") phone.desk.deleteDraft(phone.desk.savedDrafts()[0]?.draft.id);
      else for (const key of SAVED_KEYS) phone.device.remove(key);
      phone.draft.change(words({ [second]: "tides" }));
      expect(await phone.save()).toBe("");
      expect(saved(shared)).toMatch(/half-elf.*tides|tides.*half-elf/);
    },
  );

  it("is in My Drafts with its newest picture after another draft was opened", () => {
    const { draft, desk } = on(account());
    draft.change(words({ title: "Mira" }));
    desk.changePicture(FACE);
    desk.saveCopy();
    desk.changePicture(OTHER_FACE);
    // The copy was stored with the first picture, and just the picture has changed since. Closing
    // the draft has to update that copy although its text is the same.
    desk.open(null);
    expect(desk.savedDrafts()).toMatchObject([{ picture: OTHER_FACE }]);
  });

  it("isn't saved over a draft that another tab has opened in the meantime", async () => {
    const { shared, phone } = await begun();
    phone.draft.change(words({ [first]: "dwarf" }));
    // The save isn't awaited yet, so the other draft is opened while it is under way. It must
    // notice that the open draft isn't the one it started with, send nothing, and leave "dwarf" in
    // My Drafts.
    const saving = phone.save();
    phone.desk.open({ id: "other", title: "Kael" });
    await expect(saving).rejects.toThrow("is now open");
    expect([phone.draft.now().title, saved(shared)]).toEqual(["Kael", expect.not.stringContaining("dwarf")]);
    expect(JSON.stringify(phone.desk.savedDrafts())).toContain("dwarf");
  });

  it.each([
    ["an older copy of it", 0],
    ["a copy from a device with a fast clock", 3_600_000],
  ])("keeps its newest text if %s is opened during the save", async (_, clockOffset) => {
    const { shared, phone, laptop } = await begun();
    const now = Date.now();
    // In the second case the laptop's clock is an hour ahead (3,600,000 ms). Its copy then has a
    // later time than the phone's change although its text is older, so time alone can't decide
    // which version to keep.
    vi.setSystemTime(now + clockOffset);
    laptop.draft.change(words({}));
    laptop.desk.saveCopy();
    for (const key of SAVED_KEYS) {
      phone.device.write(key, laptop.device.read(key) ?? "[]");
    }
    vi.setSystemTime(now);
    const [older] = phone.desk.savedDrafts();
    phone.draft.change(words({ [first]: "half-elf" }));
    const { saveCreation } = shared.backend;
    shared.backend.saveCreation = (request) => {
      // Opens the older copy while the request with "half-elf" is being sent. The later "tides"
      // must still be added to "half-elf" and not to the text of the copy.
      phone.desk.open(older?.draft ?? null);
      return saveCreation(request);
    };
    await phone.save();
    phone.draft.change(words({ [second]: "tides" }));
    await phone.save();
    expect(saved(shared)).toMatch(/half-elf.*tides|tides.*half-elf/);
  });
});

it("saving from the simple form includes the text from the six steps", async () => {
  const shared = account();
  const simple = scenarioOn(shared, "simple");
  // The text is entered through the advanced form on the same device and saved through the simple
  // one. Both forms work on one draft, so the save has to include it even though the mode is
  // "simple".
  scenarioDraft(simple.device, "advanced").change(words({ title: "Storm", "worldSetup.history_backstory": "A war." }));
  await simple.save();
  expect(shared.rows).toMatchObject([{ payload: { world_setup: { history_backstory: "A war." }, mode: "simple" } }]);
});

it("a scenario that was renamed in My Drafts keeps that name, even if it is still open", async () => {
  const shared = account();
  const { device, draft, desk, save } = scenarioOn(shared);
  draft.change(words({ title: "Ferry" }));
  await save();
  // The time is passed in and lies after the save, so the renamed entry counts as newer. If
  // renaming succeeds, the result is the news from the open draft, which has to take over the
  // name.
  const rename = (title: string, now: Date) =>
    renameDraft(device, { source: "scenarios", id: "server-1" }, title, now) && desk.catchUp();
  expect([rename("The ferry", new Date(Date.now() + 60_000)), draft.now().title]).toEqual(["newer", "The ferry"]);
  expect([await save(), shared.rows]).toMatchObject(["", [{ title: "The ferry" }]]);
  desk.open(null);
  // Reads the entry from the device at each call, since renaming changes what is stored. The check
  // before the second rename gives false and the one after it true.
  const row = () => storedScenario(device, { id: "server-1" }) ?? {};
  const isChanged = [isChangedSinceSaved(device, row())];
  rename("The last ferry", new Date(Date.now() + 120_000));
  expect([...isChanged, isChangedSinceSaved(device, row())]).toEqual([false, true]);
  scenarioDesk(device).edit(row());
  draft.change(words({ premise: "Fog." }));
  expect([await save(), shared.rows]).toMatchObject(["", [{ title: "The last ferry" }]]);
});

it("both versions are kept if one device saves a scenario and another one renames it in My Drafts", async () => {
  const shared = account();
  const [phone, laptop] = [scenarioOn(shared), scenarioOn(shared)];
  phone.draft.change(words({ title: "Ferry" }));
  await phone.save();
  copyTo(laptop, phone);
  phone.draft.change(words({ premise: "Fog." }));
  await phone.save();
  // The laptop still has the version without "Fog.", so its new name and the phone's premise are
  // two branches of the first save. The name goes to the account, and the phone's version is kept
  // in the laptop's My Drafts.
  renameDraft(laptop.device, { source: "scenarios", id: "server-1" }, "Night ferry", new Date(Date.now() + 60_000));
  scenarioDesk(laptop.device).edit(storedScenario(laptop.device, { id: "server-1" }) ?? {});
  laptop.draft.change(words({ summary: "One boat." }));
  expect([await laptop.save(), shared.rows, laptop.desk.savedDrafts()]).toMatchObject([
    "kept",
    [{ title: "Night ferry", summary: "One boat." }],
    [{ draft: { title: "Ferry", premise: "Fog." } }],
  ]);
});

it("a new name from My Drafts isn't lost if another device saves the scenario later", async () => {
  const shared = account();
  const [phone, laptop] = [scenarioOn(shared), scenarioOn(shared)];
  phone.draft.change(words({ title: "Ferry" }));
  await phone.save();
  copyTo(laptop, phone);
  laptop.desk.open(null);
  renameDraft(laptop.device, { source: "scenarios", id: "server-1" }, "Night ferry");
  // The phone's save is a minute later than the rename, but it doesn't know the new name. A later
  // time alone must not let it discard the name, which has been stored nowhere but on the laptop.
  vi.setSystemTime(Date.now() + 60_000);
  phone.draft.change(words({ premise: "Fog." }));
  await phone.save();
  for (const creation of creationsOf(laptop.device, shared.rows.map(mapItem))) openCreation(laptop.device, creation);
  expect([laptop.draft.now(), laptop.desk.savedDrafts()]).toMatchObject([
    { title: "Ferry", premise: "Fog." },
    [{ draft: { title: "Night ferry" } }],
  ]);
});

it("a scenario that was renamed by an older version of the app keeps that name", async () => {
  const shared = account();
  const { device, draft, desk, save } = scenarioOn(shared);
  draft.change(words({ title: "Ferry" }));
  await save();
  desk.open(null);
  // Just the title of the stored entry changes; the rest of it still describes the version called
  // "Ferry". Opening it has to notice the difference and use the entry's title.
  const row = { ...storedScenario(device, { id: "server-1" }), title: "The last ferry" };
  device.write("rerozora-scenarios", JSON.stringify([row]));
  scenarioDesk(device).edit(row);
  draft.change(words({ premise: "Fog." }));
  expect(await save()).toBe("");
  expect([draft.now().title, shared.rows]).toMatchObject(["The last ferry", [{ title: "The last ferry" }]]);
});

it("a visitor's older version of a scenario is kept when they sign in on a full device", () => {
  const { device, draft, desk } = scenarioOn(account());
  // Without an owner the device belongs to a visitor. "Fog." is saved as a copy and "Rain." is
  // only in the open draft, so opening the copy again must put "Rain." aside somewhere on the
  // device.
  device.remove(OWNER_KEY);
  for (const premise of ["Fog.", "Rain."]) {
    draft.change(words({ title: "Ferry", premise }));
    if (premise === "Fog.") desk.saveCopy();
  }
  desk.open(desk.savedDrafts()[0]?.draft ?? null);
  const values = { ...device.all(), [OWNER_KEY]: "member" };
  // The device has no room beyond what it holds, with the new owner included. Catching up after
  // the sign-in may move the visitor's drafts but must not drop "Rain." when a longer text can't
  // be stored.
  const full = memoryStore(values, Object.entries(values).flat().join("").length);
  scenarioDesk(full).catchUp();
  expect(JSON.stringify(scenarioDesk(full).savedDrafts())).toContain("Rain.");
});

it("two characters with the same number from two devices stay two characters after they are renamed", async () => {
  const shared = account();
  const [phone, laptop] = [characterOn(shared), characterOn(shared)];
  const peopleOn = ({ device, list }: typeof phone) => recordsOf(recordOf(parseJson(device.read(list))).characters);
  // Finds the character by name because both devices gave theirs the number 9. The check after
  // opening makes sure that the draft belongs to this character and not to the other one with its
  // number.
  async function rename(on: typeof phone, name: string, title: string): Promise<void> {
    characterDesk(on.device).edit(peopleOn(on).find((each) => each.name === name) ?? {});
    expect(on.draft.now().title).toBe(name);
    on.draft.change(words({ title }));
    await on.save();
  }
  phone.device.write(phone.list, JSON.stringify({ characters: [{ id: 9, name: "Ann", ownedByUser: true }] }));
  laptop.device.write(laptop.list, JSON.stringify({ characters: [{ id: 9, name: "Tom", ownedByUser: true }] }));
  characterDesk(phone.device).edit(peopleOn(phone)[0] ?? {});
  phone.draft.change(words({ description: "Sings." }));
  phone.desk.saveCopy();
  // Ann's saved draft refers to number 9, which is Tom on the laptop. From here on, a lookup by
  // number alone would mix up the two.
  laptop.device.write(SAVED_CHARACTERS_KEY, phone.device.read(SAVED_CHARACTERS_KEY) ?? "");
  await rename(phone, "Ann", "Anna");
  for (const creation of privateCreations(shared.rows.map(mapItem))) keepCharacter(laptop.device, creation);
  await rename(laptop, "Tom", "Tom Hale");
  await rename(laptop, "Anna", "Anna Vane");
  await rename(laptop, "Tom Hale", "Thomas");
  // Each save moves its row to the end: after Tom Hale the order is server-1, server-2, after Anna
  // Vane it is server-2, server-1, and saving Thomas turns it round again.
  expect(shared.rows.map(({ id, title }) => [id, title])).toEqual([
    ["server-1", "Anna Vane"],
    ["server-2", "Thomas"],
  ]);
  expect(peopleOn(laptop)).toMatchObject([{ id: "server-2", formerId: 9, name: "Thomas" }, { name: "Anna Vane" }]);
});

it("a saved draft doesn't replace another device's draft with the same number", () => {
  const { device, desk } = characterOn(account());
  device.write(SAVED_CHARACTERS_KEY, '[{"id":"7","title":"Ann","updated":"2026-01-01"}]');
  // The open draft has the same id and a later time, but neither draft names the other as an
  // ancestor. A matching id isn't enough to treat Tom as a new version of Ann, so both are listed.
  device.write("rerozora.preview.character.current.v1", '{"id":"7","title":"Tom","updated":"2026-02-01"}');
  desk.saveCopy();
  expect(desk.savedDrafts().map(({ draft }) => draft.title)).toEqual(["Tom", "Ann"]);
});

it("a draft from an older version of the app is kept in My Drafts after only its picture was changed", () => {
  const { device, draft, desk } = characterOn(account());
  // Stored directly, without a list of ancestors. The empty change below enters no text, so the
  // new picture is all that makes this draft different, and that has to be enough to keep it.
  device.write("rerozora.preview.character.advanced.v1", '{"id":"8","title":"Mira","updated":"2026-01-01"}');
  desk.changePicture(FACE);
  draft.change(words({}));
  desk.open(null);
  expect(desk.savedDrafts()).toMatchObject([{ draft: { title: "Mira" }, picture: FACE }]);
});

describe("a saved draft that is opened on another device", () => {
  // Moves the saved drafts of characters and nothing else, so a creation that one device has saved
  // stays unknown to the other until a test copies that list, too.
  const syncDrafts = (from: Device, to: Device) =>
    to.device.write(SAVED_CHARACTERS_KEY, from.device.read(SAVED_CHARACTERS_KEY) ?? "");
  const savedOn = ({ desk }: ReturnType<typeof characterOn>) => JSON.stringify(desk.savedDrafts());

  /** Mira is open on the phone, and can be resumed on the laptop. */
  function begun() {
    const shared = account();
    const [phone, laptop] = [characterOn(shared), characterOn(shared)];
    phone.draft.change(words({ title: "Mira", description: "A keeper." }));
    phone.desk.saveCopy();
    syncDrafts(phone, laptop);
    // Left to the test, because the moment of opening matters: some tests first set the clock, and
    // in others the laptop's draft is closed again later.
    const resume = () => laptop.desk.open(laptop.desk.savedDrafts()[0]?.draft ?? null);
    return { shared, phone, laptop, resume };
  }

  it.each([
    ["before they are synced", false],
    ["after they are synced", true],
  ])("becomes one character if both devices save it %s", async (_, isSynced) => {
    const { shared, phone, laptop, resume } = begun();
    resume();
    laptop.draft.change(words({ "fields.lore.species": "elf" }));
    await laptop.save();
    vi.setSystemTime(Date.now() + 60_000);
    phone.draft.change(words({ "fields.lore.powers": "tides" }));
    if (isSynced) phone.device.write(phone.list, laptop.device.read(laptop.list) ?? "");
    phone.desk.catchUp();
    await phone.save();
    // Both devices started from the same saved draft, so the phone's save has to find the creation
    // that the laptop made from it, either in its synced list or in the account, and add "tides"
    // there.
    expect(shared.rows).toHaveLength(1);
    expect(JSON.stringify(shared.rows)).toMatch(/elf.*tides|tides.*elf/);
  });

  it("is replaced by the version that another device has saved", async () => {
    const { shared, phone, laptop, resume } = begun();
    resume();
    laptop.draft.change(words({ description: "Of lamps." }));
    await laptop.save();
    phone.device.write(phone.list, laptop.device.read(laptop.list) ?? "");
    const [before] = phone.desk.savedDrafts();
    // Deletes the phone's own copy while the draft is still open. Catching up must still recognize
    // the laptop's creation as a newer version of the open draft and must not list the old text
    // again.
    phone.desk.deleteDraft(before?.draft.id);
    expect([phone.desk.catchUp(), phone.desk.catchUp()]).toEqual(["newer", ""]);
    expect(phone.desk.savedDrafts()).toEqual([]);
    phone.draft.change(words({ "fields.lore.powers": "tides" }));
    expect(await phone.save()).toBe("");
    expect(JSON.stringify(shared.rows)).toMatch(/Of lamps.*tides|tides.*Of lamps/);
  });

  it("shows the picture that another device has saved", async () => {
    const [phone, laptop] = [characterOn(account()), characterOn(account())];
    // The draft has no time and no ancestors. Both devices still have to see the same version in
    // it, or the laptop couldn't tell that the phone's creation continues its own open draft.
    phone.device.write(SAVED_CHARACTERS_KEY, '[{"id":"mira","title":"Mira"}]');
    syncDrafts(phone, laptop);
    for (const { desk } of [phone, laptop]) desk.open(desk.savedDrafts()[0]?.draft ?? null);
    phone.desk.changePicture("data:image/png;base64,AAAA");
    await phone.save();
    laptop.device.write(phone.list, phone.device.read(phone.list) ?? "");
    laptop.desk.catchUp();
    expect(laptop.desk.picture()).toBe(FACE);
  });

  it("is never replaced by an older version that was still open here", async () => {
    // Three ways of storing the open draft, each with fresh devices because a round changes both.
    // The word is passed to expect as well, so that a failure says which way it was.
    for (const end of ["keep", "save", "open"] as const) {
      const { phone, laptop, resume } = begun();
      resume();
      laptop.draft.change(words({ description: "A keeper of lamps." }));
      laptop.desk.saveCopy();
      syncDrafts(laptop, phone);
      phone.draft.change(words({ "fields.lore.powers": "tides" }));
      await (end === "save" ? phone.save() : end === "keep" ? phone.desk.saveCopy() : phone.desk.open(null));
      expect(savedOn(phone), end).toContain("of lamps");
    }
  });

  it("replaces no newer version when its member signs in again, and doesn't come back if it was deleted", () => {
    // Signs out, writes something as a visitor and signs in again, which brings back the member's
    // own drafts. This return is when an older version could overwrite a newer one or a deleted
    // draft could reappear.
    function signInWhileWriting({ device }: Device): void {
      const data = createAccountData(device, memoryStore());
      data.changeOwner(null);
      characterDraft(device, "simple").change(words({ title: "Odo" }));
      data.changeOwner("member");
      savePendingCharacters(device);
    }
    const { phone, laptop, resume } = begun();
    resume();
    laptop.draft.change(words({ description: "Of lamps." }));
    laptop.desk.saveCopy();
    syncDrafts(laptop, phone);
    phone.draft.change(words({ "fields.lore.powers": "tides" }));
    signInWhileWriting(phone);
    expect(savedOn(phone)).toMatch(/tides.*Of lamps|Of lamps.*tides/);

    // The laptop's draft is deleted in My Drafts but was open until now. Signing in again must not
    // take it for unsaved work.
    laptop.desk.deleteDraft(laptop.draft.now().id);
    signInWhileWriting(laptop);
    expect(laptop.desk.savedDrafts()).toEqual([]);
  });

  it("is in My Drafts once for each device that has changed it", () => {
    vi.setSystemTime("2027-01-01T10:00:00Z");
    const { phone, laptop, resume } = begun();
    resume();
    // Each device changes the version from 10:00 without having opened the other's, so the two are
    // branches. The phone has the laptop's copy in its list when it saves its own at 10:02 and has
    // to keep both.
    for (const [writes, isSynced, at] of [
      [laptop, phone, "10:01"],
      [phone, laptop, "10:02"],
    ] as const) {
      vi.setSystemTime(`2027-01-01T${at}:00Z`);
      writes.draft.change(words({ description: at }));
      writes.desk.saveCopy();
      syncDrafts(writes, isSynced);
    }
    // Closing the draft on either device may store it once more, and the sync in between passes
    // that on. There must still be exactly one entry for each branch, with the newest first.
    laptop.desk.open(null);
    syncDrafts(laptop, phone);
    phone.desk.open(null);
    expect(phone.desk.savedDrafts().map(({ draft }) => draft.description)).toEqual(["10:02", "10:01"]);
  });

  it("can be changed on a device with a slow clock", () => {
    vi.setSystemTime("2027-01-01T10:00:00Z");
    const { laptop, resume } = begun();
    // The clock is now ten minutes behind the time in the draft. A change stamped with 09:50 would
    // look older than the version from 10:00 that it builds on, and the new text must not be
    // dropped for that.
    vi.setSystemTime("2027-01-01T09:50:00Z");
    resume();
    characterDraft(laptop.device, "simple").change(words({ description: "Of lamps." }));
    expect(laptop.draft.now().description).toBe("Of lamps.");
  });
});
