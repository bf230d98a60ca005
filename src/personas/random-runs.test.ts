import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { account } from "../backend/cloud-sync/fake-account";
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
import { type PersonaInProgress, personaAt, personasInProgress, storePendingPersona } from "./creator/drafts";
import { findLost, type SaveTools, savePersona } from "./creator/save";
import { inAllPlaces } from "./persona-record";
import { type Change, duplicate, remove, writeText } from "./store/changes";
import { storedPersonas } from "./store/stored-personas";

beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

const PLACES = ["appearance", "backstory", "notes", "profile.continuity.secrets"];
const ROUTE = { mode: "advanced", step: 0 } as const;

const wordsIn = (things: unknown): string[] =>
  JSON.stringify(things ?? "")
    .replaceAll("\\n", " ")
    .match(/\bw\d+\b/g) ?? [];
/** Whom a name or a picture belongs to, whatever they are called by now. */
const whose = (text: unknown): string => /Name \d+/.exec(textOf(text))?.[0] ?? "";
const saidOf = ({ name, image, ...others }: LocalPersona): string => [name, image, ...wordsIn(others).sort()].join();
const twice = (list: readonly string[]) => list.filter((each, at) => list.indexOf(each) < at);

const personasOn = (device: Store): LocalPersona[] => readJson(device, PERSONAS_KEY, readPersonaStore)?.personas ?? [];
const draftsOn = (device: Store) =>
  personasInProgress(device).map((each) => ({ ...each.data(), name: each.data().name, image: each.picture() }));

/** The account's personas. Its answer takes a while, and may get lost after the work. */
function accountPersonas(line: { meanwhile(): void; isLost(): boolean }) {
  const rows = new Map<string, Fields>();
  const backend = {
    user: () => ({ id: "member" }),
    uploadImage: async (picture: string) => picture,
    edge: async () => asStored([...rows.values()]),
    async saveCreation(request: Fields) {
      const id = textOf(request.id, `row-${rows.size}`);
      const row = asStored({ ...personaRow(request, textOf(request.image)), id });
      rows.set(id, row);
      line.meanwhile();
      if (line.isLost()) throw new TypeError("Failed to fetch");
      return mapPersona(row);
    },
  } as unknown as SaveTools["backend"];
  return { backend, rows };
}

/**
 * A member writes personas on two or three devices: in the creator, with saves whose answers get lost, and on the
 * personas' own pages. Others use the devices, too, and another app the account, and some clocks are wrong. At the end
 * each word that was neither replaced nor deleted can be read, and everybody has their own picture. Nobody stands there
 * twice, and nobody comes back.
 */
async function live({ roll, oneOf }: Dice, diary: string[]): Promise<void> {
  vi.setSystemTime("2027-01-01");
  const copies = account();
  const here = ["phone", "laptop", "tablet"].slice(roll(2)).map((name) => ({
    ...{ name, device: memoryStore({ [OWNER_KEY]: "member" }), lent: 0 },
    isFastBy: oneOf([0, 0, -600_000, 3_600_000]),
  }));
  let time = Date.now();
  const line = { meanwhile: () => {}, isLost: () => roll(5) === 0 };
  const { backend, rows } = accountPersonas(line);
  let [count, who] = [0, ""];
  const say = (what: string) => diary.push(`${who} ${what}`);
  /** Words that nobody has replaced or deleted: the member's own, and those that another app has written. */
  const [standing, foreign] = [new Set<string>(), new Set<string>()];
  const pictured = new Set<string>();
  const copied = new Set<unknown>();
  /** By their ids, what they said then. */
  const deleted = new Map<unknown, string>();
  const moons = new Map<string, string>();

  function takeBack(words: unknown): void {
    for (const word of wordsIn(words)) for (const each of [standing, foreign]) each.delete(word);
  }
  function wordOver(before: unknown, kind = standing): string {
    takeBack(before);
    kind.add(`w${++count}`);
    return `w${count}`;
  }
  async function hear(device: Store): Promise<void> {
    const edge = copies.edge.bind(copies);
    const heard = await syncOnce("member", { device, edge, isTheirs: () => true, mayChangeDevice: () => true });
    if (heard?.changed) say("hears of the other devices");
  }
  const toolsFor = (device: Store, work: PersonaInProgress): SaveTools => ({
    ...{ backend, device, work, mode: "advanced", now: () => new Date() },
  });
  /** The creator's page first looks whether somebody new has arrived, though the answer was lost. */
  async function open(device: Store, work: PersonaInProgress): Promise<PersonaInProgress> {
    const lost = await findLost(toolsFor(device, work));
    return lost === null ? work : personaAt(device, String(lost));
  }
  function openAny(device: Store): Promise<PersonaInProgress> {
    const places = ["", ...personasOn(device).map(({ id }) => String(id))];
    return open(device, (roll(3) === 0 && oneOf(personasInProgress(device))) || personaAt(device, oneOf(places)));
  }
  function enter(work: PersonaInProgress): void {
    if (!work.data().name) work.enter(new Map([["name", `Name ${++count}`]]), ROUTE);
    const path = oneOf(PLACES);
    const before = textOf(valueAt(work.data(), path));
    const word = wordOver(before);
    say(`writes ${word} in place of "${before}" into ${path} of ${work.data().name}`);
    work.enter(changesOf(inAllPlaces({ path }), word), ROUTE);
  }
  const change = (device: Store, wanted: Change) => storedPersonas(null, device).change(wanted);

  const inCreator: Record<string, (work: PersonaInProgress, device: Store, name: string) => unknown> = {
    rename(work, _, name) {
      const word = wordOver(name);
      say(`calls ${name} ${word}`);
      work.enter(new Map([["name", `${name.replace(/ w\d+/, "")} ${word}`]]), ROUTE);
    },
    choosePicture(work, _, name) {
      say(`chooses a picture for ${name}`);
      pictured.add(whose(name));
      work.changePicture(`https://pictures.example/${whose(name)}?${++count}`);
      work.enter(new Map(), ROUTE);
    },
    save(work, device, name) {
      say(`saves ${name}`);
      deleted.delete(work.place);
      line.meanwhile = () => void (roll(4) === 0 && enter(work));
      return savePersona(toolsFor(device, work));
    },
  };
  const onPages: Record<string, (persona: LocalPersona, device: Store) => unknown> = {
    note(persona, device) {
      const field = oneOf(["notes", "preferences"] as const);
      const word = wordOver(persona[field]);
      say(`notes ${word} in place of "${textOf(persona[field])}" as ${field} of ${persona.name}`);
      change(device, writeText(persona.id, field, word));
    },
    copy({ id, name }, device) {
      say(`copies ${name}`);
      copied.add(Date.now());
      change(device, duplicate(id, new Date()));
    },
    delete(persona, device) {
      say(`deletes ${persona.name}`);
      const draft = personaAt(device, String(persona.id));
      takeBack([persona, draft.now().data]);
      pictured.delete(whose(persona.name));
      deleted.set(persona.id, persona.updated + saidOf(persona));
      change(device, remove(persona.id));
      draft.discard();
    },
  };
  /** They find what they wrote there last, and nothing of the member's. */
  function lend(place: (typeof here)[number]): void {
    const data = createAccountData(place.device, memoryStore());
    data.scope("guest");
    const work = personaAt(place.device, "");
    expect([personasOn(place.device), draftsOn(place.device).map(({ name }) => name)]).toEqual([
      [],
      place.lent ? [`Guest ${place.lent}`] : [],
    ]);
    place.lent += 1;
    work.enter(new Map([["name", `Guest ${place.lent}`]]), ROUTE);
    data.scope("member");
  }
  /** Another app knows a persona's moon and leaves its time. */
  function useOtherApp(): void {
    const [id = "", row] = oneOf([...rows]) ?? [];
    if (!row) return;
    const profile = recordOf(row.profile);
    const appearance = wordOver(profile.appearance, foreign);
    say(`writes ${appearance} in place of "${textOf(profile.appearance)}" into ${row.name} with another app`);
    moons.set(id, `moon ${count}`);
    rows.set(id, { ...row, profile: { ...profile, appearance, moon: moons.get(id) } });
  }

  for (let step = 0; step < 80; step += 1) {
    time += 1000 + roll(60_000);
    const place = oneOf(here);
    vi.setSystemTime(time + place.isFastBy);
    const { device } = place;
    who = place.name;
    if (roll(4) > 0) await hear(device);
    const luck = roll(20);
    if (luck < 6) enter(await openAny(device));
    else if (luck < 13) {
      const work = await openAny(device);
      const name = textOf(work.data().name);
      const doing = oneOf(["save", "save", ...Object.keys(inCreator)]);
      if (name)
        await Promise.resolve(inCreator[doing]?.(work, device, name)).catch(({ message }) => say(`reads: ${message}`));
    } else if (luck < 17) {
      const persona = oneOf(personasOn(device));
      if (persona) onPages[oneOf(Object.keys(onPages))]?.(persona, device);
    } else if (luck === 17) storePendingPersona(device);
    else if (luck === 18) lend(place);
    else useOtherApp();
  }

  // In the end whatever waits is saved, over a line that holds.
  Object.assign(line, { meanwhile() {}, isLost: () => false });
  for (const { name, device } of here) {
    who = name;
    await hear(device);
    for (const waiting of personasInProgress(device)) {
      vi.setSystemTime(Date.now() + 1000);
      const work = await open(device, waiting);
      say(`saves ${work.data().name}`);
      if (work.now().mode) await savePersona(toolsFor(device, work));
    }
  }
  for (const { device } of [...here, ...here]) await hear(device);

  const [personas = [], ...others] = here.map(({ device }) => personasOn(device));
  for (const each of others) expect(each).toEqual(personas);
  expect(here.flatMap(({ device }) => draftsOn(device))).toEqual([]);
  expect([...standing].filter((word) => !wordsIn(personas).includes(word))).toEqual([]);
  expect([...foreign].filter((word) => !wordsIn([personas, [...rows.values()]]).includes(word))).toEqual([]);
  const faces = personas.map(({ name, image }) => ({ name: whose(name), of: whose(image) }));
  expect(faces.filter(({ name, of }) => of && of !== name)).toEqual([]);
  expect([...pictured].filter((name) => !faces.some(({ of }) => of === name))).toEqual([]);
  // An older version stays beside each save that takes its place.
  const keptBeside = personas.filter(({ id }) => typeof id === "number" && !copied.has(id));
  expect(twice(keptBeside.map(saidOf))).toEqual([]);
  const back = personas.filter((each) => deleted.get(each.id) === each.updated + saidOf(each));
  expect(back.filter((each) => !keptBeside.includes(each))).toEqual([]);
  expect([...moons].filter(([id, moon]) => recordOf(rows.get(id)?.profile).moon !== moon)).toEqual([]);

  const names = (list: Iterable<Fields>) =>
    [...list].map(({ name }) => textOf(name)).filter((name) => !/Copy/.test(name));
  for (const list of [rows.values(), personas]) expect(twice(names(list).map(whose))).toEqual([]);
}

it("no word, picture or persona is lost that several devices write", () => runRandomly(30, live));
