/*
 * Checks what a change of owner does to an in-memory device and its tabs: which values go into a
 * member's stash, which come back and which are kept aside. The tests seed the stores, call
 * `changeOwner` with a member, or with null or an empty string for a visitor, and compare what is
 * left. The device store also records the present owner, so the order of the calls matters. The
 * last test makes random changes and checks its rules after each step.
 */
import { describe, expect, it } from "vitest";
import { memoryStore } from "../../kit/memory-store";
import { savePendingDrafts } from "../pending-drafts";
import { recoveryCopies } from "../recovery-copies";
import { createAccountData } from "./account-data";
import { ACCOUNT_KEYS, accountPlace } from "./account-keys";
import { keepTyped, TYPED_COMMANDS, TYPED_FORMS, TYPED_MESSAGE, TYPED_REQUEST, TYPED_TALK } from "./typed-texts";

const HAND_OVER = { "rerozora-rp-cast-result": "cast" };
const without = (values: Record<string, string>, ...keys: string[]) =>
  Object.fromEntries(Object.entries(values).filter(([key]) => !keys.includes(key)));

describe("the device's data follows the member", () => {
  it("waits in a stash while its owner is signed out, and comes back unchanged", () => {
    const data = { "rerozora-personas": '{"personas":["Ünï"]}', "rerozora-draft": "{}" };
    const device = memoryStore({ ...data, "rerozora.account.owner": "a", "rerozora-app-preferences": "{}" });
    const tab = memoryStore(HAND_OVER);
    const { changeOwner } = createAccountData(device, tab);

    // The device already names this owner, so nothing changes hands and the tab keeps its
    // hand-over.
    changeOwner("a");
    expect(tab.all()).toEqual(HAND_OVER);
    changeOwner(null);
    // The member's values move together into one stash key as JSON. The preferences stay where
    // they are, whoever is signed in.
    expect(without(device.all(), "rerozora.account.reserve")).toEqual({
      "rerozora.account.owner": "",
      "rerozora-app-preferences": "{}",
      "rerozora.account.v1.a": JSON.stringify(data),
    });
    expect(tab.all()).toEqual({});
    changeOwner("a");
    expect(without(device.all(), "rerozora.account.reserve")).toEqual({
      ...data,
      "rerozora.account.owner": "a",
      "rerozora-app-preferences": "{}",
    });
  });

  it("removes what one page has handed to the next, in every tab", () => {
    const device = memoryStore();
    const tabs = [memoryStore(HAND_OVER), memoryStore(HAND_OVER)];
    const changes = tabs.map((tab) => createAccountData(device, tab).changeOwner);
    // The tabs take turns for each member, so the second finds the owner already changed on the
    // device by the first. Its own hand-over must go all the same.
    for (const member of ["a", "b"]) for (const changeOwner of changes) changeOwner(member);
    expect(tabs.map((tab) => tab.all())).toEqual([{}, {}]);
  });

  it.each([TYPED_MESSAGE, TYPED_FORMS, TYPED_COMMANDS, TYPED_REQUEST, TYPED_TALK])(
    "keeps what is typed under %s in its tab until another member signs in there, and brings it back later",
    (kind) => {
      const tab = memoryStore();
      const { changeOwner } = createAccountData(memoryStore(), tab);
      changeOwner("a");
      keepTyped(tab, "a", `${kind}rp`, "I open the");
      for (const member of [null, "a"]) changeOwner(member);
      expect(tab.read(`${kind}rp`)).toBe("I open the");
      changeOwner("b");
      // A page of the first member can still be open then.
      keepTyped(tab, "a", `${kind}other`, "Wait");
      // The owner is the same as before, yet this call must still clear the late text of the first
      // member from the tab.
      changeOwner("b");
      expect(tab.all()).toEqual({});
      changeOwner("a");
      expect([`${kind}rp`, `${kind}other`].map(tab.read)).toEqual(["I open the", "Wait"]);
    },
  );

  it("keeps a visitor's data except the profile, and makes recovery copies of what the member's stash replaces", () => {
    const device = memoryStore({
      "rerozora-profile": "visitor",
      "rerozora-personas": "visitor",
      "rerozora-draft": "visitor",
      "rerozora.account.v1.b": '{"rerozora-draft":"b"}',
    });
    createAccountData(device, memoryStore()).changeOwner("b");
    const [copy = ""] = recoveryCopies(device);
    // The stash has no personas, so the visitor's stay. It has a draft, which wins, and the
    // visitor's draft moves to the recovery copy. The stash itself is gone once its values are
    // back in place.
    expect(without(device.all(), "rerozora.account.reserve")).toEqual({
      "rerozora-personas": "visitor",
      "rerozora-draft": "b",
      "rerozora.account.owner": "b",
      [copy]: "visitor",
    });
    expect(copy).toMatch(/^rerozora\.sync\.backup\.b\.rerozora-draft\.[0-9a-z]+\.[0-9a-z]{6}$/);
  });

  it("merges the drafts that a member saved before and after their session ended", () => {
    const key = "rerozora.scenario.advanced.drafts.v1";
    const device = memoryStore({ "rerozora.account.owner": "a", [key]: '[{"id":"1"}]' });
    const { changeOwner } = createAccountData(device, memoryStore());
    changeOwner(null);
    device.write(key, '[{"id":"2"}]');
    changeOwner("a");
    // The later draft comes first. Both lists survive in the merged value, so no recovery copy is
    // needed.
    expect([device.read(key), recoveryCopies(device)]).toEqual(['[{"id":"2"},{"id":"1"}]', []]);
  });

  it("leaves an unreadable stash as it is, and lets the server's copy decide", () => {
    const device = memoryStore({
      "rerozora-personas": "a",
      "rerozora.account.owner": "a",
      "rerozora.account.v1.b": "{broken",
      "rerozora.sync.b": "{}",
    });
    createAccountData(device, memoryStore()).changeOwner("b");
    // The broken stash keeps its exact text, while `rerozora.sync.b` has to be gone. The first
    // member's personas still reach their own stash.
    expect(without(device.all(), "rerozora.account.reserve")).toEqual({
      "rerozora.account.owner": "b",
      "rerozora.account.v1.a": '{"rerozora-personas":"a"}',
      "rerozora.account.v1.b": "{broken",
    });
  });

  it("never mixes a visitor's offline story with the member's own", () => {
    const place = "rerozora-chat-preview:standalone:main:";
    const device = memoryStore({ [`${place}store`]: "member", "rerozora.account.owner": "a" });
    const { changeOwner } = createAccountData(device, memoryStore());
    changeOwner("a");
    changeOwner(null);
    const visitors = { [`${place}store`]: "visitor", [`${place}journal:continue`]: "visitor" };
    const elsewhere = { "rerozora-chat-preview:other:main:store": "visitor" };
    for (const [key, text] of Object.entries({ ...visitors, ...elsewhere })) device.write(key, text);
    changeOwner("a");
    // The other story has no counterpart in the stash, so the visitor's version stays.
    // `arrayContaining` tolerates further keys, which is why the journal is checked separately.
    expect(Object.entries(device.all()).filter(([key]) => accountPlace(key))).toEqual(
      expect.arrayContaining(Object.entries({ [`${place}store`]: "member", ...elsewhere })),
    );
    // The member had no journal, but the visitor's must not remain beside the member's store: the
    // keys of one story are replaced together.
    expect(device.read(`${place}journal:continue`)).toBeNull();
  });

  it("keeps the draft that a visitor is writing open, and makes the member's older one wait", () => {
    const [words, picture] = ["rerozora-persona-creator-v2", "rerozora.creator.picture.persona"];
    const device = memoryStore();
    const { changeOwner } = createAccountData(device, memoryStore());
    changeOwner("b");
    const older = { [words]: "b's persona", [picture]: "b's picture" };
    const edited = { [`${words}.7`]: "an edit", [`${picture}.7`]: "its picture" };
    for (const [key, text] of Object.entries({ ...older, ...edited })) device.write(key, text);
    changeOwner(null);
    expect(device.keys().filter(accountPlace)).toEqual([]);
    device.write(words, "a visitor's persona");
    changeOwner("b");
    expect(device.all()).toMatchObject({ ...edited, [words]: "a visitor's persona" });
    // The older picture belongs to the waiting persona and must not appear next to the visitor's
    // words.
    expect(device.read(picture)).toBeNull();

    const saved: unknown[] = [];
    // `push` returns the new length, so the first save fails with 1 > 1 and the second succeeds
    // with 2 > 1. The third run must find nothing, which leaves two equal entries.
    const save = (values: unknown) => saved.push(values) > 1;
    for (const _ of [1, 2, 3]) savePendingDrafts(device, words, save);
    expect(saved).toEqual([older, older]);
  });

  it.each([1, 2, 3, 4, 5, 6])("never loses a value or shows it to others, even on a full device (%i)", (seed) => {
    const random = randomFrom(seed);
    const any = <Item>(items: readonly Item[]) => items[Math.floor(random() * items.length)] as Item;
    const device = memoryStore({}, 4_000 + 2_000 * seed);
    const { changeOwner } = createAccountData(device, memoryStore());
    // Marks of the values that were written and not overwritten since. Each must still be
    // somewhere on the device.
    const alive = new Set<string>();
    let member = "";
    for (let step = 0; step < 400; step += 1) {
      const key = any(ACCOUNT_KEYS.slice(1)).replace("*", `.${any([1, 2])}`);
      const mark = `${member || "visitor"}:${step};`;
      const before = device.read(key);
      if (random() < 0.1) device.remove("rerozora.account.reserve");
      if (random() < 0.3) fill(device);
      else if (random() < 0.5) device.remove("filler");
      // A value names its maker, step and key, as in `anna:17;` followed by the key. The quotes
      // need escaping in JSON, so a stash takes more room than its values. A refused write leaves
      // the old mark alive.
      if (device.write(key, `${mark}${key} ${'"x"'.repeat(random() * 300)}`)) {
        alive.delete(`${before?.split(";")[0]};`);
        alive.add(mark);
      }
      if (random() < 0.3) {
        member = any(["", "anna", "bert", "cleo"]);
        changeOwner(member);
      }
      const keys = device.keys().filter(accountPlace);
      // Each value must lie under the key that it names. Waiting drafts are exempt, because they
      // hold several values under a key of their own.
      expect(keys.filter((each) => !device.read(each)?.includes(`;${each} `) && !each.includes("waiting"))).toEqual([]);
      const shown = keys.map(device.read).join();
      // A visitor's marks may be shown to a member, so the pattern leaves them out. With no member
      // signed in, any member's mark fails.
      expect(shown.match(/anna:|bert:|cleo:/g)?.filter((maker) => maker !== `${member}:`) ?? []).toEqual([]);
      // Marks contain no quotes or backslashes, so they can be found unchanged even inside nested
      // JSON.
      const everything = JSON.stringify(device.all());
      expect([...alive].filter((each) => !everything.includes(each))).toEqual([]);
    }
  });
});

/** Fills the device's remaining storage. */
function fill(device: ReturnType<typeof memoryStore>): void {
  let text = device.read("filler") ?? "";
  // Halving the step fills the room to the last character: 5,000 free would take 4,096, 512, 256,
  // 128 and 8. `text` grows only after a successful write.
  for (let more = 4_096; more >= 1; more /= 2)
    while (device.write("filler", text + " ".repeat(more))) text += " ".repeat(more);
}

/**
 * The same seed gives the same sequence, so a failing run can be repeated. `>>> 0` keeps the state
 * within 32 unsigned bits, so the result stays below 1 and `any` never picks past the end.
 */
function randomFrom(seed: number): () => number {
  let state = seed;
  return () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
}
