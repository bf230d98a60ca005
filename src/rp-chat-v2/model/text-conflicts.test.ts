/*
 * Checks how texts changed on two devices are found, named and put back. Each story is a small
 * plain object, and a place is the JSON path that findTextConflicts returns or that a test writes
 * by hand. The later tests feed such places to putText, textAt and relocateConflicts, to show that
 * words reach the row they were meant for even when ids or positions have shifted.
 */
import { expect, test } from "vitest";
import { findTextConflicts, nameOfPlace, putText, relocateConflicts, textAt } from "./text-conflicts";

const row = (text: string) => ({ entries: [{ id: "e", text, kind: "Other" }] });
/**
 * One id is the beginning of the other, up to the space. A lookup that used only the first word of
 * a place would land on "Deep water." instead of the changed text.
 */
const gate = (text: string) => ({
  entries: [
    { id: "harbour", text: "Deep water." },
    { id: "harbour gate", text },
  ],
});

// The three objects are base, mine and theirs. Whether a text is prose is judged by theirs:
// "Blurred" is a single ASCII word and asks nothing, while "新しい言葉です" counts without any space.
test.each<[string, object, object, object, string[]]>([
  ["both have changed a text", row("Old."), row("Mine."), row("Their words."), ["Mine."]],
  ["a language has no spaces", row("古い"), row("私の言葉"), row("新しい言葉です"), ["私の言葉"]],
  ["only one has changed it", row("Old."), row("Old."), row("Their words."), []],
  ["both say the same but for a space", row("Old."), row("Same words. "), row("Same words."), []],
  ["it is a choice", { mode: "Off" }, { mode: "Full" }, { mode: "Blurred" }, []],
  ["a text was emptied, and its record leaves it out", { notes: "Old." }, {}, { notes: "Their words." }, [""]],
  ["the row has gone", row("Old."), row("Mine."), { entries: [] }, []],
  ["another row's id begins like theirs", gate("Old."), gate("Mine."), gate("Their words."), ["Mine."]],
])("the texts that wait for the member's choice when %s", (_case, base, mine, theirs, waiting) => {
  const found = findTextConflicts(base, mine, theirs);
  expect(Object.values(found)).toEqual(waiting);
  // A place has to lead back to the same text in the member's own story, including the emptied
  // one, where the field is absent and reads as "".
  for (const place of Object.keys(found)) expect(textAt(mine, place)).toBe(found[place]);
});

test.each([
  [["memories", "m", "text"], "The flood · Text"],
  [["relationships", "r", "summary"], "Mara ↔ Ines · Summary"],
  [["personaDetails", "mara", "shortDescription"], "Mara · Short Description"],
  [["sceneNotes"], "Scene Notes"],
])("the text at %j is called %s", (path, name) => {
  // There is no personaDetails here, so "Mara" in the third case can only come from the persona
  // whose id matches the path.
  const story = {
    title: "Skerry",
    persona: { id: "mara", name: "Mara" },
    memories: [{ id: "m", title: "The flood" }],
    relationships: [{ id: "r", aName: "Mara", bName: "Ines" }],
  };
  expect(nameOfPlace(story, JSON.stringify(path))).toBe(name);
});

test("words go to the persona that they were written for, or nowhere", () => {
  // The place as an earlier version of the app named it. Texts may still wait there on the device.
  const place = JSON.stringify(["persona", "mara", "notes"]);
  const story = { personaDetails: { mara: { notes: "Their words." }, robin: { notes: "Robin's own." } } };
  putText(story, place, "Mine.");
  expect(story.personaDetails).toEqual({ mara: { notes: "Mine." }, robin: { notes: "Robin's own." } });
  // Without a record for mara, putText reports false and doesn't create one.
  expect(putText({ personaDetails: {} }, place, "Mine.")).toBe(false);
});

test("words keep their place in a record that notes an id of its own", () => {
  const place = JSON.stringify(["cast", "mara", "character_profile", "description"]);
  // The inner id "local-7" must not enter the place, since character_profile is a field and not a
  // row of a list.
  const story = { cast: [{ id: "mara", character_profile: { id: "local-7", description: "A keeper." } }] };
  expect(relocateConflicts(story, { [place]: "My words." })).toEqual({ [place]: "My words." });
});

test("words wait for the entry that they were written for, even if its position has changed", () => {
  // Ids follow the position, so putting "Great Hall" first moves "Hall" from entry-0 to entry-1.
  // The title in the place then outweighs the id.
  const rows = (...titles: string[]) => ({
    entries: titles.map((title, at) => ({ id: `entry-${at}`, title, text: "Old." })),
  });
  const said = (text: string) => ({ entries: [{ ...rows("Hall").entries[0], text }] });
  const [place = ""] = Object.keys(findTextConflicts(rows("Hall"), said("My words."), said("Their words.")));
  const story = rows("Great Hall", "Hall");
  expect(putText(story, place, "Mine.")).toBe(true);
  expect(story.entries.map(({ text }) => text)).toEqual(["Old.", "Mine."]);
  // The relocated place carries entry-1, so it still finds the row by position after the title
  // changes to "Lobby".
  const [here = ""] = Object.keys(relocateConflicts(story, { [place]: "My words." }));
  Object.assign(story.entries[1] ?? {}, { title: "Lobby" });
  expect(textAt(story, here)).toBe("Mine.");
  // An entry with another title at the same position is the same one, renamed.
  expect(textAt(rows("Lobby"), place)).toBe("Old.");
});
