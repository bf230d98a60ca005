import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { fakeAccount } from "../../backend/cloud-sync/fake-account";
import { syncOnce } from "../../backend/cloud-sync/pass";
import { ancestorsOf, isUnchanged, writtenAt } from "../../backend/cloud-sync/versions";
import { createAccountData, OWNER_KEY } from "../../backend/transport/account-data";
import { CHARACTER_DRAFT_KEYS, SCENARIO_DRAFT_KEYS } from "../../backend/transport/account-keys";
import { mapItem } from "../../backend/transport/records";
import { endStudioVisit, STUDIO_KEY } from "../../backend/transport/studio-visit";
import { valueAt } from "../../kit/field-paths";
import { memoryStore } from "../../kit/memory-store";
import { asStored, type Dice, runRandomly } from "../../kit/random-runs";
import { type Fields, parseJson, recordOf, recordsOf, textOf } from "../../kit/read";
import { changeJson, type Store, writeJson } from "../../kit/storage";
import { listAllDrafts, openCreatorDraft, saveCreatorDrafts } from "../../library/drafts/creator-drafts";
import { isFromCreator, renameDraft } from "../../library/drafts/draft-entries";
import { beginCharacter, characterDesk, characterDraft, separateCharacters } from "../character/draft";
import { savePendingCharacters } from "../character/pending";
import { saveCharacter } from "../character/save";
import { openStoryCharacter } from "../character/studio";
import { creationsOf, openCreation } from "../creations/creations";
import { beginScenario, scenarioDesk, scenarioDraft, separateScenarios } from "../scenario/draft";
import { saveScenario } from "../scenario/save";
import { withChanges } from "../shared/changes";
import type { Method } from "../shared/methods";
import type { PrivateSave } from "../shared/private-save";

interface Save {
  backend: PrivateSave["backend"];
  device: Store;
  tab: Store;
  method: Method;
}
const KINDS = {
  character: {
    ...{ draft: characterDraft, desk: characterDesk, begin: beginCharacter },
    save: ({ device, method, ...save }: Save) =>
      saveCharacter({ ...save, device, method, draft: characterDraft(device, method), desk: characterDesk(device) }),
    texts: { simple: ["description"], advanced: ["description", "fields.lore.species"] },
    openPage(device: Store, method: Method) {
      separateCharacters(device, method);
      savePendingCharacters(device);
    },
    ...{ keys: CHARACTER_DRAFT_KEYS, time: "updated", olderIds: { simple: ["7"], advanced: ["8"] } },
  },
  scenario: {
    ...{ draft: scenarioDraft, desk: scenarioDesk, begin: beginScenario },
    save: ({ device, method: form, ...save }: Save) =>
      saveScenario({ ...save, device, form, draft: scenarioDraft(device, form), desk: scenarioDesk(device) }),
    texts: { simple: ["summary"], advanced: ["summary", "premise"] },
    openPage: separateScenarios,
    ...{ keys: SCENARIO_DRAFT_KEYS, time: "updatedAt", olderIds: { simple: ["7", null], advanced: ["8"] } },
  },
};

beforeEach(() => void vi.useFakeTimers({ toFake: ["Date"] }));
afterEach(() => void vi.useRealTimers());

/** A draft's title without the word that a later name adds to it. */
const titleOf = ({ title }: Fields): string => /Name \d+/.exec(textOf(title))?.[0] ?? "";
const wordsIn = (things: unknown): string[] => JSON.stringify(things).match(/\bw\d+\b/g) ?? [];

/** The creations in a member's account. `network` does something during each call, and may lose it or its answer. */
function creations(member: string, network: { meanwhile(): void; isLost(): boolean }) {
  const travel = () => {
    network.meanwhile();
    if (network.isLost()) throw new TypeError("Failed to fetch");
  };
  const rows = new Map<string, Fields>();
  const backend = {
    user: () => ({ id: member }),
    async uploadImage(picture: string) {
      network.meanwhile();
      return `https://pictures.example/${wordsIn(picture)}`;
    },
    async edge() {
      network.meanwhile();
      return asStored([...rows.values()]);
    },
    async saveCreation({ id, kind, name, description, fields, image, mode, ...chosen }: Fields) {
      // Another app adds a field to each new creation.
      const payload = { moon: id ? undefined : "full", ...recordOf(fields), description, image_url: image, mode };
      travel();
      const rowId = textOf(id, `row-${rows.size}`);
      const row = asStored({ ...chosen, id: rowId, item_type: kind, title: name, summary: description, payload });
      rows.set(rowId, row);
      travel();
      return mapItem(row);
    },
  } as unknown as Save["backend"];
  return { backend, rows: () => asStored([...rows.values()]) };
}

type Kind = (typeof KINDS)[keyof typeof KINDS];

/**
 * Two members write characters or scenarios on two or three devices. They sign in and out, write as visitors, open
 * characters from a story, and go on writing during a save. Some devices begin with drafts from older versions of the
 * app, some clocks are wrong, and some saves or their answers get lost.
 *
 * At the end, each member finds every word and picture that they haven't replaced or deleted: in their account, or in a
 * draft that opens. Each picture is still with its own draft. Deleted drafts are gone, no creation is in the account
 * twice, and fields from another app are still there. Nobody sees the other member's words.
 *
 * If `isCalm`, Ann writes alone on one device, or on two in turn. Then no draft may appear twice either.
 */
async function live(kind: Kind, { roll, oneOf }: Dice, diary: string[], isCalm: boolean): Promise<void> {
  vi.setSystemTime("2027-01-01");
  const network = { meanwhile: () => {}, isLost: () => !isCalm && roll(8) === 0 };
  const members = new Map(["ann", "ben"].map((id) => [id, { ...creations(id, network), lists: fakeAccount() }]));
  const here = ["phone", "laptop", "tablet"].slice(roll(2) + Number(isCalm)).map((name) => {
    const [device, tab] = [memoryStore({ [OWNER_KEY]: "ann" }), memoryStore()];
    return { name, device, tab, data: createAccountData(device, tab), clockOffset: oneOf([0, 0, -600_000, 3_600_000]) };
  });
  const ownerOf = (device: Store) => device.read(OWNER_KEY) ?? "";
  const rowsOf = (owner: string) => members.get(owner)?.rows() ?? [];
  const allRows = () => [...members.keys()].map(rowsOf);
  let time = Date.now();
  let count = 0;
  let at = oneOf(here);
  const say = (what: string) => diary.push(`${at.name} ${what}`);
  /** The words that must not get lost. Each picture is one of them, too. */
  const expectedWords = new Set<string>();
  /** Who was signed in when a word was written: a member's id, or empty for a visitor. */
  const writers = new Map<string, string>();
  /** The title of each picture's creation. */
  const pictures = new Map<string, string>();
  /** The words of deleted drafts that are nowhere else, by title. */
  const deleted = new Map<string, string[]>();
  /** The titles of drafts that were saved once more after they were deleted. */
  const restored = new Set<string>();

  const savedOn = (device: Store) =>
    creationsOf(device, rowsOf(ownerOf(device)).map(mapItem)).filter(({ isSaved }) => isSaved);
  /** Returns a new word, which replaces another one. */
  function newWord(title: string, before: string): string {
    const word = `w${++count}`;
    expectedWords.delete(before);
    expectedWords.add(word);
    writers.set(word, ownerOf(at.device));
    deleted.delete(title);
    return word;
  }
  /** The current draft and the saved ones. */
  const draftsOn = (device: Store) => [
    { draft: kind.draft(device, "advanced").now() as Fields, picture: kind.desk(device).picture() },
    ...kind.desk(device).savedDrafts(),
  ];

  const actions: Record<string, (device: Store, method: Method, tab: Store) => unknown> = {
    write(device, method) {
      const draft = kind.draft(device, method);
      if (!draft.now().title) draft.change(new Map([["title", `Name ${++count}`]]));
      const place = oneOf(kind.texts[method]);
      const title = titleOf(draft.now());
      const before = textOf(valueAt(draft.now(), place));
      const word = newWord(title, before);
      draft.change(new Map([[place, word]]));
      say(`writes ${word} in place of "${before}" into ${title}`);
    },
    choosePicture(device, method) {
      const draft = kind.draft(device, method);
      const title = titleOf(draft.now());
      // Replacing a picture that only the other device has leaves a copy of the draft on purpose.
      if (!title || (isCalm && here.length > 1)) return;
      const [before = ""] = wordsIn(kind.desk(device).picture());
      const word = newWord(title, before);
      pictures.set(word, title);
      say(`chooses picture ${word} in place of "${before}" for ${title}`);
      kind.desk(device).changePicture(`data:image/png;base64,${word}`);
      draft.change(new Map());
    },
    saveDraft(device, method) {
      const draft = kind.draft(device, method);
      const title = titleOf(draft.now());
      if (!title) return;
      say("saves the draft");
      deleted.delete(title);
      if (
        kind
          .desk(device)
          .savedDrafts()
          .every((each) => each.draft.id !== draft.now().id)
      )
        restored.add(title);
      draft.change(new Map());
      kind.desk(device).saveCopy();
    },
    begin(device) {
      say("creates another one");
      kind.begin(device);
    },
    resume(device) {
      const { id } = kind.draft(device, "simple").now();
      // Going back to an older copy of the current draft keeps both on purpose.
      const draft = oneOf(
        kind
          .desk(device)
          .savedDrafts()
          .filter((each) => !isCalm || each.draft.id !== id),
      );
      if (!draft) return;
      say(`resumes ${draft.draft.title} with ${wordsIn(draft)}`);
      kind.desk(device).open(draft.draft, draft.picture);
    },
    deleteDraft(device) {
      const gone = oneOf(kind.desk(device).savedDrafts());
      if (!gone) return;
      const title = titleOf(gone.draft);
      const words = wordsIn(gone);
      say(`deletes ${title} with ${words}`);
      kind.desk(device).deleteDraft(gone.draft.id);
      for (const word of words) expectedWords.delete(word);
      // The draft may have a picture that only another device has.
      for (const [word, owner] of pictures) if (owner === title) expectedWords.delete(word);

      const all = here.flatMap((each) => draftsOn(each.device)).filter(({ draft }) => titleOf(draft) === title);
      const [versions, others] = [true, false].map((is) =>
        all.filter(({ draft }) => (draft.id === gone.draft.id) === is),
      );
      // A draft that was changed or saved once more on another device stays there.
      const known = [...ancestorsOf(gone.draft), writtenAt(gone.draft)];
      const isApart =
        versions?.some(({ draft }) => !known.includes(writtenAt(draft)) || !isUnchanged(draft)) ||
        here.some((each) => ownerOf(each.device) !== ownerOf(device));
      if (isApart || restored.has(title) || wordsIn(versions).some((word) => !words.includes(word))) return;
      // Pictures may still be on other devices: in their current draft, or because they weren't uploaded yet.
      const left = here.map((each) => [
        savedOn(each.device),
        each.device !== device && kind.desk(each.device).picture(),
        // These drafts come back when the member signs in or leaves the story.
        [...Object.entries(each.device.all()), ...Object.entries(each.tab.all())].filter(([key]) =>
          /\.picture\.\w+\.|waiting|account\.v1|studio/.test(key),
        ),
      ]);
      // If two devices have changed the draft, the account may already have this version under an id of its own.
      const lists = [...members.values()].flatMap((each) => [...each.lists.rows.values()]);
      const synced = lists.flatMap(({ value }) => recordsOf(parseJson(value))).filter(({ id }) => id !== gone.draft.id);
      const elsewhere = wordsIn([allRows(), others, left, synced]);
      deleted.set(
        title,
        words.filter((word) => !elsewhere.includes(word)),
      );
    },
    save(device, method, tab) {
      say("saves to the account");
      const title = titleOf(kind.draft(device, method).now());
      const { save: _, ...others } = actions;
      network.meanwhile = () => {
        if (isCalm || roll(5) > 0) return;
        vi.setSystemTime(Date.now() + 1000);
        say("goes on during the save");
        others[oneOf(["resume", "edit", ...Object.keys(others)])]?.(device, method, tab);
      };
      const { backend } = members.get(ownerOf(device)) ?? {};
      // A draft that is being saved stays, even if its copy is deleted during the save.
      return backend && kind.save({ backend, device, tab, method }).finally(() => deleted.delete(title));
    },
    edit(device) {
      const saved = oneOf(savedOn(device));
      if (!saved) return;
      say(`edits ${saved.title}`);
      openCreation(device, saved);
    },
    openMyDrafts(device) {
      saveCreatorDrafts(device);
      const { id } = kind.draft(device, "simple").now();
      const type = kind === KINDS.character ? "character" : "scenario";
      const entries = listAllDrafts(device).filter((each) => each.type === type && each.source !== "samples");
      const entry = oneOf(entries.filter(({ row }) => !isCalm || row.id !== id));
      if (!entry) return;
      if (isFromCreator(entry.source)) {
        say(`opens ${entry.title} from My Drafts`);
        openCreatorDraft(device, entry);
      } else if (!isCalm) {
        const word = newWord(titleOf(entry.row), wordsIn(entry.title)[0] ?? "");
        say(`renames ${entry.title} with ${word}`);
        renameDraft(device, entry, `${titleOf(entry.row)} ${word}`);
      }
    },
  };

  async function sync(device: Store): Promise<void> {
    const owner = ownerOf(device);
    const { lists } = members.get(owner) ?? {};
    if (!lists) return;
    const edge = lists.edge.bind(lists);
    const heard = await syncOnce(owner, { device, edge, isTheirs: () => true, mayChangeDevice: () => true });
    if (heard?.changed) say("is synced");
  }

  function openPage(device: Store, method: Method): void {
    kind.openPage(device, method);
    kind.desk(device).catchUp();
  }

  /** Opens a character from a story in place of the member's own draft, or leaves that character. */
  function visitStory(device: Store, tab: Store): void {
    const owner = ownerOf(device);
    if (tab.read(STUDIO_KEY)) {
      say("goes back to the story");
      endStudioVisit(device, tab, owner);
      return;
    }
    const draft = { title: `Name ${++count}` };
    say(`opens ${draft.title} from a story`);
    openStoryCharacter(device, tab, { rpId: "rp", chatId: "main", characterId: "c", draft, picture: "" });
    changeJson(tab, STUDIO_KEY, recordOf, (visit) => ({ ...visit, owner }));
  }

  /** Older versions of the app gave drafts short numbers or no id, and could leave two current drafts. */
  function leaveOlderDrafts(device: Store): void {
    for (const [place, method] of (["simple", "advanced"] as const).entries()) {
      if (roll(3) > 0) continue;
      const title = `Name ${++count}`;
      const texts = kind.texts[method].map((place) => [place, newWord(title, "")] as const);
      const id = oneOf<string | null>([...(isCalm ? [] : kind.olderIds[method]), `old-${count}`]);
      const time = { [kind.time]: `2026-12-0${1 + roll(9)}T10:00:00.${100 + count}Z` };
      const draft = { id, title, ...(roll(3) > 0 && time) };
      writeJson(device, kind.keys[place] ?? "", withChanges(draft, new Map(texts)));
      diary.push(`An older version left ${JSON.stringify(draft)} with ${wordsIn(texts)}`);
    }
  }

  for (at of here) leaveOlderDrafts(at.device);

  for (let step = 0; step < 80; step += 1) {
    time += 1000 + roll(60_000);
    at = oneOf(here);
    const { device, tab, data, clockOffset } = at;
    vi.setSystemTime(time + clockOffset);
    if (!isCalm && roll(8) === 0) {
      const next = ownerOf(device) ? null : oneOf(["ann", "ann", "ben"]);
      say(next ? `signs in as ${next}` : "signs out");
      data.changeOwner(next);
    }
    if (isCalm || roll(4) > 0) await sync(device);
    const method = oneOf(["simple", "advanced"] as const);
    const action = oneOf(["write", "write", "write", "save", "resume", ...Object.keys(actions)]);
    // The other actions are also on pages outside the creators.
    if (["write", "choosePicture", "saveDraft", "save"].includes(action) || roll(2) === 0) openPage(device, method);
    if (!isCalm && kind === KINDS.character && roll(12) === 0) visitStory(device, tab);
    // A story's character is saved to the story.
    if (action === "save" && tab.read(STUDIO_KEY)) continue;
    await Promise.resolve(actions[action]?.(device, method, tab)).catch(({ message }) => say(`reads: ${message}`));
    if (!isCalm) continue;
    // Members who go on with another device have saved before.
    if (here.length > 1 && action === "write") await actions.save?.(device, method, tab);
    await sync(device);
    const titles = kind
      .desk(device)
      .savedDrafts()
      .map(({ draft }) => draft.title);
    expect(titles).toEqual([...new Set(titles)]);
  }

  /** Returns the draft that the page shows after `open`, without changing the device. */
  function shown(device: Store & { all(): Record<string, string> }, open?: (copy: Store) => void): Fields {
    const copy = memoryStore(device.all());
    open?.(copy);
    kind.desk(copy).catchUp();
    return { ...kind.draft(copy, "advanced").now(), picture: kind.desk(copy).picture() };
  }
  const left = new Set<string>();
  const aside = new Set<string>();
  for (const owner of members.keys()) {
    for (const { device, tab, data } of here) {
      if (tab.read(STUDIO_KEY)) endStudioVisit(device, tab, ownerOf(device));
      if (ownerOf(device) && ownerOf(device) !== owner) data.changeOwner(null);
      data.changeOwner(owner);
    }
    // After two rounds, every device has everything.
    for (at of [...here, ...here]) {
      await sync(at.device);
      openPage(at.device, "simple");
    }
    const drafts = here.map(({ device }) => [
      shown(device),
      ...savedOn(device).map((saved) => shown(device, (copy) => void openCreation(copy, saved))),
      ...kind
        .desk(device)
        .savedDrafts()
        .map(({ draft, picture }) => shown(device, (copy) => void kind.desk(copy).open(draft, picture))),
    ]);
    // A new name from My Drafts is shown there and in My Creations.
    const titles = here.flatMap(({ device }) =>
      [...savedOn(device), ...listAllDrafts(device)].map(({ title }) => title),
    );
    const seen = wordsIn([rowsOf(owner), titles, drafts]);
    expect(seen.filter((word) => ![owner, ""].includes(writers.get(word) ?? ""))).toEqual([]);
    for (const word of seen) left.add(word);
    const strange = drafts
      .flat()
      .filter((draft) => wordsIn(draft.picture).some((word) => pictures.get(word) !== titleOf(draft)));
    expect(strange).toEqual([]);
    const saved = rowsOf(owner).map(({ payload }) => recordOf(payload));
    expect(saved.map(({ moon }) => moon)).toEqual(saved.map(() => "full"));
    // Devices may have given the same short number to two creations.
    const begun = saved.map(({ creatorDraft }) =>
      JSON.stringify([recordOf(creatorDraft).id, recordOf(creatorDraft).title]),
    );
    expect(begun).toEqual([...new Set(begun)]);
    for (const { device } of here) kind.desk(device).saveIfChanged();
    for (const word of wordsIn(here.map(({ device }) => kind.desk(device).savedDrafts()))) aside.add(word);
  }
  expect([...expectedWords].filter((word) => !left.has(word))).toEqual([]);
  expect([...deleted].filter(([, words]) => words.some((word) => aside.has(word)))).toEqual([]);
}

it.each(Object.entries(KINDS))("no word or picture of a %s gets lost on several devices", (_, kind) =>
  runRandomly(30, (dice, diary) => live(kind, dice, diary, false)),
);

it.each(Object.entries(KINDS))(
  "a %s that is written on one device, or on two in turn, is never listed twice",
  (_, kind) => runRandomly(30, (dice, diary) => live(kind, dice, diary, true)),
);
