/*
 * Sends randomly drawn edits, removals and connection failures from two models of one story to a
 * single fake service, then compares what is left with a tally kept along the way. Each text that
 * is written carries a numbered marker such as w7, so a loss shows as a marker that is neither
 * stored, waiting in a draft, nor tallied as replaced. The small readers at the top give the
 * records in the form the modules use, and the scenario's editors and actions draw from them.
 * Faults are lifted and both devices synchronised before the final comparison, as differences
 * until then are expected.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import { asStored, type Dice, runRandomly } from "../../kit/random-runs";
import { looseTextOf } from "../../kit/read";
import { fakeService } from "../model/fake-service";
import type { RpData } from "../model/story-data";
import { choose, testBackend, testModel } from "../model/test-model";
import { questionsIn } from "../model/text-conflicts";
import { canonicalizeCast } from "../modules/cast-characters/cast";
import { KINDS, normalizeKnowledge } from "../modules/knowledge/records";
import { normalizeMemory } from "../modules/memories/records";
import {
  normalizeCharacters,
  normalizeRelationships,
  pairId,
  type RelationshipPair,
} from "../modules/relationships/pairs";
import { castIn, saveCastMember } from "./cast-records";
import { knowledgeIn, saveKnowledge } from "./knowledge-records";
import { memoriesIn, saveMemory } from "./memories-records";
import { mergeEntryEdit } from "./merge-edits";
import { relationshipsIn, removePair, savePair } from "./relationship-records";

const RP = "11111111-1111-4111-8111-111111111111";

/** The story as other apps have stored it, without ids. */
const begun = () => ({
  world_bible: { characters: [{ name: "Mira", notes: "Hums a tune." }, { name: "Odo" }] },
  knowledge: { facts: [{ title: "Key", description: "A brass key." }], theories: [{ title: "Thief" }] },
  relationship: { items: [{ a: "cast-0", b: "cast-1", phase: "Old friends" }] },
});

/**
 * Searches the JSON text, so markers are found at any depth of a record. "Now it is w3. And w5."
 * gives w3 and w5, and a value without markers gives an empty list. Repeated markers stay in the
 * list, which lets the last comparison notice a text that is there twice.
 */
const wordsIn = (things: unknown): string[] => JSON.stringify(things ?? "").match(/w\d+/g) ?? [];
const entriesIn = (data: RpData) => normalizeKnowledge(knowledgeIn(data));
const rememberedIn = (data: RpData) => memoriesIn(data).map(normalizeMemory);
const castOf = (data: RpData) => canonicalizeCast(castIn(data, () => undefined));
const peopleIn = (data: RpData) => normalizeCharacters(relationshipsIn(data).characters);
const pairsIn = (data: RpData) => normalizeRelationships(relationshipsIn(data).relationships, peopleIn(data));
const sameId = (id: string) => (each: { id: string }) => each.id === id;
const ignore = () => {};

// Only the clock is faked. Timers and promises keep running, so awaited work finishes while the
// date moves just where the scenario sets it.
beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

/**
 * A member has the story's modules open on two devices. The connection breaks off and loses answers. What they write in
 * an editor is merged into the current story, or refused, and then it stays in the editor.
 *
 * At the end, every saved word that they didn't replace is stored or waits for their choice. Every record is there
 * once, and both devices show the same.
 */
async function useDevices({ roll, oneOf }: Dice, diary: string[]): Promise<void> {
  vi.setSystemTime("2027-01-01");
  const service = fakeService(begun());
  service.stored.memories.push({ id: "m1", title: "Flood", what_happened: "The water rose." });

  async function newDevice(name: string) {
    // An object rather than a plain boolean, because the device's `edge` function and the `travel`
    // action have to see the same changing value.
    const line = { isThere: true };
    const edge = async (...call: Parameters<typeof service.edge>) => {
      if (!line.isThere) throw new TypeError("Failed to fetch");
      return asStored(await service.edge(...call));
    };
    // Each device gets a memory store of its own, so the two share data only through the service.
    const model = testModel(testBackend("member", { edge, rpc: async () => null }), RP, { device: memoryStore() });
    await model.init();
    return { name, line, model, save: null as (() => void) | null };
  }
  type Device = Awaited<ReturnType<typeof newDevice>>;
  const here = await Promise.all(["phone", "laptop"].map(newDevice));

  let [count, who] = [0, ""];
  const say = (what: string) => diary.push(`${who} ${what}`);
  // A marker enters `written` once its save has been applied to the story, and `replaced` once its
  // loss is allowed. The final check is about markers that are in the first set but not in the
  // second.
  const [written, replaced] = [new Set<string>(), new Set<string>()];

  /** Each opens an editor with the present record, writes in it, and returns a function that saves it later. */
  const editors: Record<string, (data: RpData, write: (before: string) => string) => ((now: RpData) => void) | null> = {
    knowledge(data, write) {
      const opened = oneOf(entriesIn(data));
      if (!opened) return null;
      const mine = { ...opened, summary: write(opened.summary), kind: roll(3) > 0 ? opened.kind : oneOf(KINDS) };
      // The opened and edited records are fixed when the editor opens, but the third is looked up
      // in the story at the time of saving. That is how a change from the other device in between
      // takes part in the merge.
      return (now) => saveKnowledge(now, mergeEntryEdit(opened, mine, entriesIn(now).find(sameId(mine.id))));
    },
    memory(data, write) {
      const opened = oneOf(rememberedIn(data));
      if (!opened) return null;
      const mine = { ...opened, summary: write(opened.summary) };
      return (now) => void saveMemory(now, mergeEntryEdit(opened, mine, rememberedIn(now).find(sameId(mine.id))));
    },
    person(data, write) {
      const opened = oneOf(castOf(data));
      if (!opened) return null;
      const mine = { ...opened, notes: write(opened.notes) };
      return (now) => saveCastMember(now, mine, opened);
    },
    relationship(data, write) {
      const opened = oneOf(pairsIn(data));
      if (!opened) return null;
      const mine = { ...opened, unresolvedHurt: write(opened.unresolvedHurt) };
      return (now) => savePair(now, mine, opened, ignore);
    },
    "new relationship"(data, write) {
      // Both people are drawn from the same list, so they can be the same one, or both empty when
      // there is nobody. No editor opens then. Saving passes no opened record, so `savePair`
      // refuses if the pair has got a relationship in the meantime.
      const people = peopleIn(data).map(({ identityId }) => identityId);
      const [one = "", other = ""] = [oneOf(people), oneOf(people)];
      if (one === other) return null;
      const ids = { id: pairId(one, other), participants: [one, other] as const };
      const mine = { tags: [], locks: {}, unresolvedHurt: write(""), ...ids } as unknown as RelationshipPair;
      return (now) => savePair(now, mine, undefined, ignore);
    },
  };

  function open({ model }: Device): (() => Promise<unknown>) | null {
    const kind = oneOf(Object.keys(editors));
    const word = `w${++count}`;
    let gone: string[] = [];
    // With "Hums a tune. And w1." as the present text, w2 either gives "Now it is w2." and puts w1
    // into `gone`, or gives "Hums a tune. And w1. And w2.". Trimming matters for an empty text,
    // which would otherwise start with a space.
    const save = editors[kind]?.(model.data, (before) => {
      const isNew = roll(3) === 0;
      if (isNew) gone = wordsIn(before);
      say(`writes ${word} ${isNew ? "in place of" : "behind"} "${before}" into a ${kind}`);
      return isNew ? `Now it is ${word}.` : `${before} And ${word}.`.trim();
    });
    if (!save) return null;
    return async () => {
      say(`saves ${word}`);
      // A failed refresh is ignored, so the save goes on with the data that the device already
      // has.
      await model.refresh().catch(ignore);
      await model.change((data) => {
        // This has to come before the tallies. A refused save throws here, so its word isn't
        // expected in the story, and the words it would have replaced are still looked for.
        save(data);
        written.add(word);
        for (const each of gone) replaced.add(each);
      });
    };
  }

  const actions: Record<string, (device: Device) => unknown> = {
    // The pair's markers are tallied before the removal is tried, so their absence is accepted
    // from then on.
    part({ model }) {
      const pair = oneOf(pairsIn(model.data));
      if (!pair) return;
      say(`parts ${pair.id}, "${pair.unresolvedHurt}"`);
      for (const word of wordsIn(pair)) replaced.add(word);
      return model.change((data) => removePair(data, { pairId: pair.id, revision: pair.revision }, ignore));
    },
    lose() {
      const call = oneOf(["save_state", "update_memory", "get_rp_bundle"]);
      const when = oneOf(["before", "after"] as const);
      say(`loses the next ${call} ${when} its work`);
      service.trouble.set(call, when);
    },
    // Flips the connection. Only a device that comes back saves at once, which sends what it
    // changed while it was away.
    travel({ line, model }) {
      line.isThere = !line.isThere;
      say(line.isThere ? "is back" : "has no line");
      return line.isThere && model.save();
    },
  };

  function noteChoice(chosen: string, other: string): void {
    say(`chooses "${chosen}" over "${other}"`);
    for (const word of wordsIn(other)) replaced.add(word);
  }

  for (let step = 0; step < 40; step += 1) {
    vi.setSystemTime(Date.now() + roll(20) * 1000);
    const device = oneOf(here);
    who = device.name;
    const [question] = questionsIn(device.model.data);
    const { save } = device;
    // An open question is answered before anything else. Otherwise the device either takes one of
    // the actions or alternates between opening an editor and saving it. The pending save is
    // cleared before it runs, so a refused one isn't tried again in a later step.
    const act = async () => {
      if (question) return choose(device.model, question, roll(2) === 0, noteChoice);
      if (roll(3) === 0) return actions[oneOf(Object.keys(actions))]?.(device);
      device.save = save ? null : open(device);
      return save?.();
    };
    // Refusals and lost connections are part of the scenario, so they go into the diary instead of
    // failing the test. As `act` is async, errors thrown directly inside it arrive here too.
    await act().catch(({ message }) => say(`reads: ${message}`));
  }

  service.trouble.clear();
  for (const { line } of here) line.isThere = true;
  // Changes that crossed can be saved again several times, until some time has passed.
  for (const seconds of [0, 0, 0, 0, 15, 0]) {
    vi.setSystemTime(Date.now() + seconds * 1000);
    // The phone comes first in each round, so it needs a further round to receive what the laptop
    // has just saved. That is why one more follows the 15 seconds.
    for (const { model } of here) await model.refresh().then(model.save).catch(ignore);
  }

  // Drafts on either device count as kept, because a text that waits there isn't lost.
  const left = new Set(wordsIn([service.stored, here.map(({ model }) => model.data.formDrafts)]));
  expect([...written].filter((word) => !left.has(word) && !replaced.has(word))).toEqual([]);
  // Holds three things for each device: the sorted names and titles, how many stored relationships
  // aren't shown, and the sorted markers of each kind of record. Sorting makes the order of the
  // rows irrelevant.
  const shown = here.map(({ model: { data } }) => [
    [data.cast, data.knowledge, data.memories]
      .flat()
      .map(({ name, title }) => looseTextOf(name) || looseTextOf(title))
      .sort(),
    data.relationships.length - pairsIn(data).length,
    [data.cast, data.relationships, data.knowledge, data.memories].map((rows) => wordsIn(rows).sort()),
  ]);
  // The five names are those the story began with, as no action adds or removes such a record. The
  // markers differ from run to run, so they are only compared between the devices.
  expect(shown[0]?.slice(0, 2)).toEqual([["Flood", "Key", "Mira", "Odo", "Thief"], 0]);
  expect(shown[1]).toEqual(shown[0]);
}

it("a member who edits a story's modules on two devices loses nothing, and finds nothing twice", () =>
  runRandomly(40, useDevices));
