/*
 * Plays random edits, saves, copies, deletions and syncs on simulated devices against one account
 * in memory, then checks that nothing was lost, doubled or revived. Each text is a unique word
 * such as w12, so the final state can be searched for exactly the words that should have survived.
 * A run takes 80 random steps, then saves the waiting drafts over a working connection and syncs
 * twice before it checks. The sets and maps at the top of useDevices model what must hold at the
 * end, so an action has to update them along with the device.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { fakeAccount } from "../backend/cloud-sync/fake-account";
import { syncOnce } from "../backend/cloud-sync/pass";
import { createAccountData, OWNER_KEY } from "../backend/transport/account-data";
import { mapPersona, personaRow } from "../backend/transport/persona-row";
import { changesOf } from "../creators/shared/record-form";
import { type LocalPersona, PERSONAS_KEY, readPersonaStore } from "../device/personas";
import { valueAt } from "../kit/field-paths";
import { memoryStore } from "../kit/memory-store";
import { asStored, type Dice, runRandomly } from "../kit/random-runs";
import { type Fields, recordOf, textOf } from "../kit/read";
import { readJson, type Store } from "../kit/storage";
import { findDraft, listDrafts, makeRoomForNewPersona, type PersonaDraft } from "./creator/drafts";
import { findUnconfirmedSave, type SaveTools, savePersona } from "./creator/save";
import { inAllPlaces } from "./persona-record";
import { type Change, duplicate, remove, writeText } from "./store/changes";
import { storedPersonas } from "./store/stored-personas";

// Only Date is faked, because the test sets the clock by hand. Timers stay real, so awaited code
// that uses one is not left hanging.
beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

const PLACES = ["appearance", "backstory", "notes", "profile.continuity.secrets"];
const ROUTE = { mode: "advanced", step: 0 } as const;

/**
 * Searches the JSON text, so it doesn't matter how deep a word is nested. JSON writes a line break
 * as a backslash and an n, and that n would touch the next word and hide its start from \b, so the
 * pair becomes a space first. Null and undefined give an empty list.
 */
const wordsIn = (things: unknown): string[] =>
  JSON.stringify(things ?? "")
    .replaceAll("\\n", " ")
    .match(/\bw\d+\b/g) ?? [];
/** Returns the first name of the persona that a name or a picture belongs to. */
const personaIn = (text: unknown): string => /Name \d+/.exec(textOf(text))?.[0] ?? "";
/**
 * Two personas with the same name, picture and words count as equal, whatever their ids and times
 * are. Sorting makes the order of the fields irrelevant.
 */
const contentOf = ({ name, image, ...others }: LocalPersona): string => [name, image, ...wordsIn(others).sort()].join();
const duplicates = (list: readonly string[]) => list.filter((each, at) => list.indexOf(each) < at);

const personasOn = (device: Store): LocalPersona[] => readJson(device, PERSONAS_KEY, readPersonaStore)?.personas ?? [];
const draftsOn = (device: Store) =>
  listDrafts(device).map((each) => ({ ...each.data(), name: each.data().name, image: each.picture() }));

/** The account's personas. Members may write while they wait for an answer, and answers may get lost. */
function accountPersonas(network: { meanwhile(): void; isLost(): boolean }) {
  const rows = new Map<string, Fields>();
  const backend = {
    user: () => ({ id: "member" }),
    uploadImage: async (picture: string) => picture,
    edge: async () => asStored([...rows.values()]),
    async saveCreation(request: Fields) {
      const id = textOf(request.id, `row-${rows.size}`);
      const row = asStored({ ...personaRow(request, textOf(request.image)), id });
      // The row is stored before the answer can fail. A lost answer therefore leaves the save in
      // the account while the device sees only an error, which is the case that
      // findUnconfirmedSave has to settle when the draft is next opened.
      rows.set(id, row);
      network.meanwhile();
      if (network.isLost()) throw new TypeError("Failed to fetch");
      return mapPersona(row);
    },
  } as unknown as SaveTools["backend"];
  return { backend, rows };
}

/**
 * A member writes personas on two or three devices: in the creator, with saves whose answers get lost, and on the
 * personas' own pages. Visitors use the same devices, another app changes the account, and some clocks are wrong. At
 * the end, every text that was neither replaced nor deleted is still there, each persona has its own picture, none is
 * listed twice, and no deleted one has come back.
 */
async function useDevices({ roll, oneOf }: Dice, diary: string[]): Promise<void> {
  vi.setSystemTime("2027-01-01");
  const copies = fakeAccount();
  // slice(0) keeps all three devices, slice(1) leaves the laptop and the tablet. A clock is right
  // half the time, otherwise ten minutes behind or an hour ahead.
  const here = ["phone", "laptop", "tablet"].slice(roll(2)).map((name) => ({
    ...{ name, device: memoryStore({ [OWNER_KEY]: "member" }), visits: 0 },
    clockOffset: oneOf([0, 0, -600_000, 3_600_000]),
  }));
  let time = Date.now();
  const network = { meanwhile: () => {}, isLost: () => roll(5) === 0 };
  const { backend, rows } = accountPersonas(network);
  let [count, who] = [0, ""];
  const say = (what: string) => diary.push(`${who} ${what}`);
  /** Words that were neither replaced nor deleted: the member's own, and those that another app has written. */
  const [ownWords, otherWords] = [new Set<string>(), new Set<string>()];
  const pictured = new Set<string>();
  const copied = new Set<unknown>();
  /** The content of the deleted personas, by their ids. */
  const deleted = new Map<unknown, string>();
  const moons = new Map<string, string>();

  function forget(words: unknown): void {
    for (const word of wordsIn(words)) for (const each of [ownWords, otherWords]) each.delete(word);
  }
  // Replacing "w4" when count is 9 drops w4 from both sets, then expects and returns w10. The
  // caller must really write the returned word, or the checks at the end will miss it.
  function newWord(before: unknown, kind = ownWords): string {
    forget(before);
    kind.add(`w${++count}`);
    return `w${count}`;
  }
  async function sync(device: Store): Promise<void> {
    const edge = copies.edge.bind(copies);
    const result = await syncOnce("member", { device, edge, isTheirs: () => true, mayChangeDevice: () => true });
    if (result?.changed) say("gets changes from other devices");
  }
  const toolsFor = (device: Store, draft: PersonaDraft): SaveTools => ({
    ...{ backend, device, draft, mode: "advanced", now: () => new Date() },
  });
  /** Like the creator's page, first checks whether an unconfirmed save has reached the account. */
  async function open(device: Store, draft: PersonaDraft): Promise<PersonaDraft> {
    const id = await findUnconfirmedSave(toolsFor(device, draft));
    return id === null ? draft : findDraft(device, String(id));
  }
  function openAny(device: Store): Promise<PersonaDraft> {
    const places = ["", ...personasOn(device).map(({ id }) => String(id))];
    // One time in three this picks a waiting draft. With none waiting, oneOf gives nothing and the
    // choice falls through to one of the places.
    return open(device, (roll(3) === 0 && oneOf(listDrafts(device))) || findDraft(device, oneOf(places)));
  }
  function enter(draft: PersonaDraft): void {
    if (!draft.data().name) draft.enter(new Map([["name", `Name ${++count}`]]), ROUTE);
    const path = oneOf(PLACES);
    const before = textOf(valueAt(draft.data(), path));
    const word = newWord(before);
    say(`writes ${word} in place of "${before}" into ${path} of ${draft.data().name}`);
    draft.enter(changesOf(inAllPlaces({ path }), word), ROUTE);
  }
  const change = (device: Store, wanted: Change) => storedPersonas(null, device).change(wanted);

  const inCreator: Record<string, (draft: PersonaDraft, device: Store, name: string) => unknown> = {
    rename(draft, _, name) {
      const word = newWord(name);
      say(`calls ${name} ${word}`);
      // "Name 3 w5" becomes "Name 3 w9". The "Name 3" part has to stay, as personaIn uses it to
      // match personas with their pictures.
      draft.enter(new Map([["name", `${name.replace(/ w\d+/, "")} ${word}`]]), ROUTE);
    },
    choosePicture(draft, _, name) {
      say(`chooses a picture for ${name}`);
      pictured.add(personaIn(name));
      draft.changePicture(`https://pictures.example/${personaIn(name)}?${++count}`);
      draft.enter(new Map(), ROUTE);
    },
    save(draft, device, name) {
      say(`saves ${name}`);
      // Saving a persona that was deleted elsewhere may rightly bring it back, so it is no longer
      // expected to stay away.
      deleted.delete(draft.place);
      // One time in four the member writes into the same draft after the row is stored but before
      // the answer arrives. That word must survive the save, too.
      network.meanwhile = () => void (roll(4) === 0 && enter(draft));
      return savePersona(toolsFor(device, draft));
    },
  };
  const onPages: Record<string, (persona: LocalPersona, device: Store) => unknown> = {
    note(persona, device) {
      const field = oneOf(["notes", "preferences"] as const);
      const word = newWord(persona[field]);
      say(`notes ${word} in place of "${textOf(persona[field])}" as ${field} of ${persona.name}`);
      change(device, writeText(persona.id, field, word));
    },
    copy({ id, name }, device) {
      say(`copies ${name}`);
      // The faked clock stands still between these two lines, so both see the same time. The check
      // at the end looks up numeric ids among these times to leave out the copies that the member
      // asked for.
      copied.add(Date.now());
      change(device, duplicate(id, new Date()));
    },
    delete(persona, device) {
      say(`deletes ${persona.name}`);
      const draft = findDraft(device, String(persona.id));
      forget([persona, draft.now().data]);
      pictured.delete(personaIn(persona.name));
      // Time and content are kept as well as the id, so that only an unchanged return counts as a
      // revival. A persona that was edited on another device may outlive the deletion.
      deleted.set(persona.id, persona.updated + contentOf(persona));
      change(device, remove(persona.id));
      draft.discard();
    },
  };
  /** A visitor uses the device. They find their own last draft, and nothing of the member's. */
  function useAsVisitor(place: (typeof here)[number]): void {
    const data = createAccountData(place.device, memoryStore());
    data.changeOwner("guest");
    const draft = findDraft(place.device, "");
    expect([personasOn(place.device), draftsOn(place.device).map(({ name }) => name)]).toEqual([
      [],
      place.visits ? [`Guest ${place.visits}`] : [],
    ]);
    place.visits += 1;
    draft.enter(new Map([["name", `Guest ${place.visits}`]]), ROUTE);
    data.changeOwner("member");
  }
  /** Another app changes a persona, adds a field that only that app knows, and doesn't change the time. */
  function useOtherApp(): void {
    const [id = "", row] = oneOf([...rows]) ?? [];
    if (!row) return;
    const profile = recordOf(row.profile);
    const appearance = newWord(profile.appearance, otherWords);
    say(`writes ${appearance} in place of "${textOf(profile.appearance)}" into ${row.name} with another app`);
    moons.set(id, `moon ${count}`);
    rows.set(id, { ...row, profile: { ...profile, appearance, moon: moons.get(id) } });
  }

  for (let step = 0; step < 80; step += 1) {
    time += 1000 + roll(60_000);
    const place = oneOf(here);
    // The device's own offset is added anew in each step. Steps that follow each other on
    // different devices can thus carry times in the wrong order.
    vi.setSystemTime(time + place.clockOffset);
    const { device } = place;
    who = place.name;
    if (roll(4) > 0) await sync(device);
    // Of 20 equal chances, 6 go to writing, 7 to the creator's actions and 4 to the personas'
    // pages. Making room, a visitor and the other app get one each.
    const luck = roll(20);
    if (luck < 6) enter(await openAny(device));
    else if (luck < 13) {
      const draft = await openAny(device);
      const name = textOf(draft.data().name);
      const doing = oneOf(["save", "save", ...Object.keys(inCreator)]);
      // A lost answer rejects the save. The diary notes the message and the run goes on, as a
      // member would. Promise.resolve is there for actions that return no promise.
      if (name)
        await Promise.resolve(inCreator[doing]?.(draft, device, name)).catch(({ message }) => say(`reads: ${message}`));
    } else if (luck < 17) {
      const persona = oneOf(personasOn(device));
      if (persona) onPages[oneOf(Object.keys(onPages))]?.(persona, device);
    } else if (luck === 17) makeRoomForNewPersona(device);
    else if (luck === 18) useAsVisitor(place);
    else useOtherApp();
  }

  // At the end, every draft is saved over a connection that works.
  Object.assign(network, { meanwhile() {}, isLost: () => false });
  for (const { name, device } of here) {
    who = name;
    await sync(device);
    for (const waiting of listDrafts(device)) {
      vi.setSystemTime(Date.now() + 1000);
      const draft = await open(device, waiting);
      say(`saves ${draft.data().name}`);
      if (draft.now().mode) await savePersona(toolsFor(device, draft));
    }
  }
  // In the first round a later device may upload something that an earlier one has not seen. The
  // second round hands it to all of them.
  for (const { device } of [...here, ...here]) await sync(device);

  const [personas = [], ...others] = here.map(({ device }) => personasOn(device));
  for (const each of others) expect(each).toEqual(personas);
  expect(here.flatMap(({ device }) => draftsOn(device))).toEqual([]);
  expect([...ownWords].filter((word) => !wordsIn(personas).includes(word))).toEqual([]);
  // Words from the other app may stand only in the account's rows, so both places are searched.
  expect([...otherWords].filter((word) => !wordsIn([personas, [...rows.values()]]).includes(word))).toEqual([]);
  const faces = personas.map(({ name, image }) => ({ name: personaIn(name), of: personaIn(image) }));
  expect(faces.filter(({ name, of }) => of && of !== name)).toEqual([]);
  expect([...pictured].filter((name) => !faces.some(({ of }) => of === name))).toEqual([]);
  // Older versions that a save has replaced are kept as copies.
  const keptCopies = personas.filter(({ id }) => typeof id === "number" && !copied.has(id));
  expect(duplicates(keptCopies.map(contentOf))).toEqual([]);
  // A persona is back if its id, time and content all match those at its deletion. Kept copies are
  // left out in the next line.
  const back = personas.filter((each) => deleted.get(each.id) === each.updated + contentOf(each));
  expect(back.filter((each) => !keptCopies.includes(each))).toEqual([]);
  expect([...moons].filter(([id, moon]) => recordOf(rows.get(id)?.profile).moon !== moon)).toEqual([]);

  // A copy shares "Name 3" with its source, so copies are skipped. The rest are compared by that
  // part alone, which makes "Name 3" and "Name 3 w5" the same persona listed twice.
  const names = (list: Iterable<Fields>) =>
    [...list].map(({ name }) => textOf(name)).filter((name) => !/Copy/.test(name));
  for (const list of [rows.values(), personas]) expect(duplicates(names(list).map(personaIn))).toEqual([]);
}

it("no text, picture or persona is lost when a member writes on several devices", () => runRandomly(30, useDevices));
