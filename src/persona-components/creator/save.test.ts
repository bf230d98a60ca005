/*
 * Runs `savePersona` against a device in memory and a backend that records what it is sent.
 * `savingOf` builds both around one draft, and `whileSending` lets a test act between a request's
 * arrival and its answer. The cases then compare what was sent with what the device holds: the
 * picture, the persona replaced, words written late, a lost answer, a change of account and a full
 * device.
 */
import { describe, expect, it } from "vitest";
import { OWNER_KEY } from "../../backend/transport/account-data";
import { storeOf } from "../../kit/storage-double";
import { PERSONAS_KEY } from "../store/personas";
import { DRAFT_KEY, EMPTY_DRAFT, type PersonaCreatorDraft, withEntered } from "./draft";
import { type SaveTools, savePersona } from "./save";

const PICTURE = "data:image/png;base64,AAAA";
const ADDRESS = "https://pictures.example/1.png";

/**
 * Belongs to "member", the same id that the backend's `user` gives, so the account fits unless a
 * test changes it.
 */
const deviceOf = (values: Record<string, string> = {}, limit?: number) =>
  storeOf({ [OWNER_KEY]: "member", ...values }, limit);

/**
 * The default device holds a draft of "{}". `note` changes only the draft in memory, so that text
 * stays until `forget` removes it.
 */
function savingOf(given: Partial<PersonaCreatorDraft>, device = deviceOf({ [DRAFT_KEY]: "{}" })) {
  let draft: PersonaCreatorDraft = { ...EMPTY_DRAFT, mode: "simple", ...given };
  const sent: Record<string, unknown>[] = [];
  let sending = () => {};
  const tools: SaveTools = {
    device,
    current: () => draft,
    note: (change) => {
      draft = change(draft);
    },
    forget: () => void device.remove(DRAFT_KEY),
    now: () => new Date(1000),
    backend: {
      user: () => ({ id: "member" }) as ReturnType<SaveTools["backend"]["user"]>,
      // Lists what has been sent so far, so a persona whose answer was lost is still found on the
      // server.
      edge: async () => ({ items: sent.map(({ fields }, at) => ({ id: `server-${at + 1}`, profile: fields })) }),
      uploadImage: async () => ADDRESS,
      saveCreation: async (request) => {
        // Recorded before the hook runs: a hook that throws stands for a request that arrived but
        // was never answered.
        sent.push(request);
        sending();
        return { id: "server-1", image: request.image } as Awaited<ReturnType<SaveTools["backend"]["saveCreation"]>>;
      },
    },
  };
  const whileSending = (work: () => void) => {
    sending = work;
  };
  return { tools, sent, device, whileSending };
}

const keptIn = (device: ReturnType<typeof storeOf>) => JSON.parse(device.read(PERSONAS_KEY) ?? "null");

describe("saving a persona", () => {
  it("sends and keeps the picture's address, never its data", async () => {
    const saving = savingOf({ data: { name: "Mira", image: PICTURE } });
    expect(await savePersona(saving.tools)).toBe("server-1");
    // Looks through the requests and everything on the device at once, so picture data left in any
    // field would show.
    expect(JSON.stringify([saving.sent, saving.device.all()])).not.toContain("data:image");
    expect(saving.sent[0]).toMatchObject({ remote: false, image: ADDRESS });
    expect(keptIn(saving.device)).toMatchObject({
      defaultId: "server-1",
      recent: ["server-1"],
      personas: [{ image: ADDRESS }],
    });
    expect(saving.device.read(DRAFT_KEY)).toBeNull();
  });

  // The first id is known only to this device, so the persona is sent as new; the second is
  // already the server's and is sent as an update. Both end as "server-1".
  it.each([
    ["a copy, unknown to the server", 5, { remote: false }],
    ["a persona of the account", "server-1", { remote: true, id: "server-1" }],
  ])("takes the place of %s", async (_, id, request) => {
    // Apart from the name, these fields aren't entered in the creator and have to survive the
    // save.
    const older = {
      id,
      name: "Old",
      favorite: true,
      created: "then",
      preferences: "slow",
      recentRps: [{ title: "x" }],
    };
    const device = deviceOf({ [PERSONAS_KEY]: JSON.stringify({ personas: [older], defaultId: id, recent: [id] }) });
    const saving = savingOf({ data: { name: "New" }, personaId: id }, device);
    await savePersona(saving.tools);
    expect(saving.sent[0]).toMatchObject(request);
    // The new id must replace the old one in `defaultId` and `recent` too, or both would point to
    // nobody.
    expect(keptIn(device)).toMatchObject({
      personas: [{ ...older, id: "server-1", name: "New" }],
      defaultId: "server-1",
      recent: ["server-1"],
    });
    expect(keptIn(device).personas).toHaveLength(1);
  });

  it("keeps words written while it was under way", async () => {
    const saving = savingOf({ data: { name: "Mira" } });
    // Changes the draft after its content was sent; forgetting it now would lose the backstory.
    saving.whileSending(() => saving.tools.note((now) => withEntered(now, { backstory: "One more thing." })));
    await savePersona(saving.tools);
    expect(saving.device.read(DRAFT_KEY)).not.toBeNull();
  });

  it("a lost answer makes nobody twice", async () => {
    const saving = savingOf({ data: { name: "Mira" } });
    saving.whileSending(() => {
      throw new TypeError("Failed to fetch");
    });
    await expect(savePersona(saving.tools)).rejects.toThrow("The server did not confirm your Persona.");
    saving.whileSending(() => {});
    expect(await savePersona(saving.tools)).toBe("server-1");
    // The second attempt names the persona that had already arrived instead of creating another.
    expect(saving.sent.map(({ remote, id }) => [remote, id])).toEqual([
      [false, undefined],
      [true, "server-1"],
    ]);
  });

  it("a persona never joins those of another member who has come meanwhile", async () => {
    const late = savingOf({ data: { name: "Mira" } });
    // The device changes hands while the request is under way: the new owner's list stays
    // untouched and the draft remains.
    late.whileSending(() => void late.device.write(OWNER_KEY, "other"));
    await expect(savePersona(late.tools)).rejects.toThrow("the account you have just left");
    expect([late.device.read(PERSONAS_KEY), late.device.read(DRAFT_KEY)]).toEqual([null, "{}"]);

    const early = savingOf({ data: { name: "Mira", image: PICTURE } });
    // Here the account goes during the upload, before the persona is sent, so no request may
    // follow.
    early.tools.backend.uploadImage = async () => {
      early.tools.backend.user = () => null;
      return ADDRESS;
    };
    await expect(savePersona(early.tools)).rejects.toThrow("Your account changed.");
    expect(early.sent).toEqual([]);
  });

  // The limit of 30 leaves no room for the list of personas, so each attempt fails after the
  // server has answered. The second is still sent as an update, because the draft in memory has
  // learned the server's id.
  it("tells when the device is full, and a second attempt updates the same persona", async () => {
    const saving = savingOf({ data: { name: "Mira" } }, deviceOf({}, 30));
    await expect(savePersona(saving.tools)).rejects.toThrow("no room left");
    await expect(savePersona(saving.tools)).rejects.toThrow("no room left");
    expect(saving.sent.map(({ remote }) => remote)).toEqual([false, true]);
  });
});
