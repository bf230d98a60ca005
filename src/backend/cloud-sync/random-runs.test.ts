/*
 * Plays a member's random changes on one to three in-memory devices that share a fake account, and
 * checks what syncing leaves behind. Every change except a deletion adds a unique word, so `live`
 * can judge the end state by words alone, without repeating the rules of the join. Random steps
 * with failing calls come first, then calm passes in which the devices settle, then the checks,
 * which would mean nothing before that.
 */
import { expect, it } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import { type Dice, runRandomly } from "../../kit/random-runs";
import { type Fields, recordOf, recordsOf, textOf } from "../../kit/read";
import { readJson, writeJson } from "../../kit/storage";
import { recoveryCopies } from "../recovery-copies";
import { fakeAccount } from "./fake-account";
import { SYNCED_KEYS, syncOnce } from "./pass";
import { historyOf, writtenAt } from "./versions";

const DRAFTS = "rerozora.preview.character.savedDrafts.v1";
/**
 * Not one of the synced keys, so devices may differ here. Words found here still count as kept.
 */
const SHELF = "rerozora.scenario.advanced.drafts.v1";

/** The synced lists, and what an entry of each looks like. */
const KINDS = {
  [DRAFTS]: {
    list: null,
    made: (id: string, text: string, updated: string, over: string[]) => ({ id, description: text, updated, over }),
  },
  "rerozora-draft": {
    list: "characters",
    // Without `ownedByUser`, a conflict would drop the older version instead of making a draft of
    // it, and its words would be lost.
    made: (id: string, text: string, updated: string, over: string[]) => ({
      ...{ id, name: id, ownedByUser: true, creatorDraft: { id, title: id, description: text, updated, over } },
    }),
  },
  "rerozora-scenarios": {
    list: null,
    made: (id: string, text: string, updatedAt: string, over: string[]) => ({
      ...{ id, status: "saved", creatorDraft: { id, title: id, description: text, updatedAt, over } },
    }),
  },
  "rerozora-personas": {
    list: "personas",
    // Personas get no time or history here. `created` stays on the copies that conflicts make,
    // whose ids are numbers, so that these don't count as samples.
    made: (id: string, text: string) => ({ id, name: id, description: text, created: "once" }),
  },
} as const;
type Kind = keyof typeof KINDS;

type Device = ReturnType<typeof memoryStore>;

const rowsOn = (device: Device, kind: Kind): Fields[] => {
  const { list } = KINDS[kind];
  return readJson(device, kind, (value) => recordsOf(list ? recordOf(value)[list] : value));
};
const keepRows = (device: Device, kind: Kind, rows: readonly Fields[]) => {
  const { list } = KINDS[kind];
  // Spreads the stored object first, so that `selected` survives a change of the rows.
  writeJson(device, kind, list ? { ...readJson(device, kind, recordOf), [list]: rows } : rows);
};
const textIn = (row: Fields): string => textOf(recordOf(row.creatorDraft).description) || textOf(row.description);
const wordsIn = (text: string): string[] => text.match(/w\d+/g) ?? [];

/**
 * A member writes, deletes and chooses on several devices at once. Some calls are refused, and some answers get lost.
 */
async function live({ roll, oneOf }: Dice, devices: number, losesAnswers: boolean): Promise<void> {
  const server = fakeAccount();
  const here = Array.from({ length: devices }, () => memoryStore({ "rerozora.account.owner": "a" }));
  // Words in `takenBack` may be missing at the end, but they don't have to be.
  const [written, takenBack] = [new Set<string>(), new Set<string>()];
  /** The latest text of each entry, and the text of deleted ones. */
  const latest = new Map<string, string>();
  const deleted = new Map<string, string>();
  let [clock, count] = [0, 0];

  const write = (device: Device) => {
    const kind = oneOf(Object.keys(KINDS) as Kind[]);
    const rows = rowsOn(device, kind);
    // An index just past the last row gives undefined, which means a new entry.
    const row = rows[roll(rows.length + 1)];
    count += 1;
    clock += 1000;
    // One of the clocks is slow.
    const isSlow = device === here[0];
    const before = Date.parse(writtenAt(row)) || 0;
    // A new version is later than the one it is based on, even on the slow clock. If the row is
    // from 1.8e12 + 2000 and the clock is at 3000, the slow device would say 1.8e12 - 2000, so it
    // takes 1.8e12 + 2001.
    const moment = new Date(Math.max(1.8e12 + clock - (isSlow ? 5000 : 0), before + 1));
    // Each version has a time of its own.
    const now = moment.toISOString().replace("Z", `${String(count).padStart(6, "0")}Z`);
    if (row && roll(5) === 0) {
      for (const word of wordsIn(textIn(row))) takenBack.add(word);
      deleted.set(`${kind} ${row.id}`, textIn(row));
      return keepRows(
        device,
        kind,
        rows.filter((each) => each !== row),
      );
    }
    const word = `w${count}`;
    written.add(word);
    const older = row ? textIn(row) : "";
    const isRewritten = roll(3) === 0;
    if (isRewritten) for (const each of wordsIn(older)) takenBack.add(each);
    const text = isRewritten ? word : `${older} ${word}`.trim();
    const id = row ? String(row.id) : `${kind.slice(-6)}-${count}`;
    // The row's own id comes last because `made` writes a text, while copies of older versions can
    // have a number.
    const made = { ...row, ...KINDS[kind].made(id, text, now, historyOf(row)), id: row?.id ?? id };
    latest.set(`${kind} ${made.id}`, text);
    keepRows(device, kind, row ? rows.map((each) => (each === row ? made : each)) : [made, ...rows]);
    const { list } = KINDS[kind];
    if (list && roll(2) === 0) writeJson(device, kind, { ...readJson(device, kind, recordOf), selected: [made.id] });
  };

  const pass = (device: Device, isCalm = false) =>
    syncOnce("a", {
      device,
      async edge(...call) {
        // 9 matches none of the cases below, so a calm call always gets through.
        const luck = isCalm ? 9 : roll(12);
        if (luck === 0) throw new Error("Failed to fetch");
        const answer = await server.edge(...call);
        // The member goes on writing during the call.
        if (luck === 1 || luck === 2) write(device);
        // The account has already handled the call here, but the device can't tell.
        if (luck === 3 && losesAnswers) throw new Error("Failed to fetch");
        return answer;
      },
      isTheirs: () => true,
      mayChangeDevice: () => isCalm || roll(3) > 0,
    }).catch(() => null);

  for (let step = 0; step < 120; step += 1) {
    const device = oneOf(here);
    if (roll(3) > 0) write(device);
    else if (roll(2) === 0) await pass(device);
    // Every device has two tabs open.
    else await Promise.all(here.flatMap((each) => [pass(each), pass(each)]));
  }
  // Takes several rounds, since what a later device sends reaches the earlier ones only in the
  // next round.
  for (let round = 0; round < 4; round += 1) for (const device of here) await pass(device, true);

  const sent = server.calls.length;
  for (const device of here) expect(await pass(device, true)).toMatchObject({ changed: false, waiting: false });
  expect(server.calls.length).toBe(sent);

  const said = here.map((device) => Object.fromEntries(SYNCED_KEYS.map((key) => [key, device.read(key)])));
  // Compares the stored texts, so the order of entries must match too.
  for (const each of said) expect(each).toEqual(said[0]);
  const all = here.flatMap((device) => [...SYNCED_KEYS, SHELF].map((key) => device.read(key) ?? "")).join(" ");
  const left = new Set(wordsIn(all));
  expect([...written].filter((word) => !left.has(word) && !takenBack.has(word))).toEqual([]);
  const first = here[0] as Device;
  // An entry may return if another device changed it. If "w1" was deleted and "w1 w5" was written
  // elsewhere, the latest text differs and the entry isn't counted.
  const back = [...deleted].filter(([name, text]) => {
    const [kind, id] = name.split(" ") as [Kind, string];
    return (
      latest.get(name) === text && rowsOn(first, kind).some((row) => String(row.id) === id && textIn(row) === text)
    );
  });
  // After a lost answer, a device can't know that an entry was deleted after it had arrived.
  if (!losesAnswers) expect(back).toEqual([]);
  expect(here.flatMap(recoveryCopies)).toEqual([]);
  if (devices === 1) expect(all).not.toContain("kept-");
}

it.each([
  [1, "refused and lost", true],
  [2, "refused", false],
  [3, "refused", false],
  [2, "refused and lost", true],
  [3, "refused and lost", true],
])(
  "%i devices end with the same entries and without losing a word, with answers %s",
  async (devices, _, losesAnswers) => {
    await runRandomly(12, (dice) => live(dice, devices, losesAnswers));
  },
);
