/*
 * Works the story's editors in a browser page and checks that what is typed is stored in its place
 * and comes back. The helpers find buttons by name, fill in the open dialog, submit it and read
 * its fields again; the tests run this way over tables of records. After a submit they wait until
 * no dialog is open, so a save that is refused fails by running out of time. The counter behind
 * the typed words runs on through the whole file, which keeps the texts of different editors
 * apart.
 */
import { beforeEach, expect, test } from "vitest";
import { page } from "vitest/browser";
import { isRecord } from "../../kit/read";
import { BIBLE_KEYS } from "../../service/world-bible";
import { openTestApp } from "../app/test-app";
import { bibleRoute } from "../model/categories";
import { MEMORY, STATE } from "../model/unknown-fields-sample";

type Field = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

const isTick = (field: Field): field is HTMLInputElement => field.type === "checkbox";
const fields = () => [...document.querySelectorAll<Field>("dialog[open] [name]")];
/**
 * Ticks that share a name are told apart by their value: a ticked box "who" with the value "c1" is
 * read as "who c1": true. Other fields go by name alone, so of two with the same name the last one
 * counts.
 */
const shown = () =>
  Object.fromEntries(
    fields().map((field) =>
      isTick(field) ? [`${field.name} ${field.value}`, field.checked] : [field.name, field.value],
    ),
  );

let written = 0;
/**
 * Fields whose answer can't be free words. The picture's address contains the counter and so
 * differs each time, while the date is the same in every editor.
 */
const ANSWERS: Record<string, () => string> = {
  date: () => "2026-05-04",
  portrait: () => `https://pictures.example/${written}.png`,
};

/** Fills in all fields, each with a text of its own. */
function answerAll(): void {
  for (const field of fields()) {
    written += 1;
    // The first option of a select is usually preselected, so taking the last one lets a lost
    // choice show.
    if (isTick(field)) field.checked = true;
    else if (field instanceof HTMLSelectElement) field.selectedIndex = field.options.length - 1;
    else field.value = ANSWERS[field.name]?.() ?? `Words ${written}`;
  }
}

async function open(way: readonly string[]): Promise<void> {
  for (const name of way) {
    // Searched again for each poll and for the click, since the screen may be redrawn in between.
    // Hidden buttons don't count, and of several with one name the first in the document is
    // clicked.
    const button = () =>
      [...document.querySelectorAll("button")].find(
        (each) => (each.ariaLabel ?? each.textContent?.trim()) === name && each.checkVisibility(),
      );
    await expect.poll(button, { message: name, interval: 10 }).toBeDefined();
    button()?.click();
  }
}

async function fill(way: readonly string[]): Promise<Record<string, unknown>> {
  await open(way);
  answerAll();
  // Has to be read before the submit, because the fields are gone once the dialog closes. It holds
  // what the browser made of the answers, not the answers themselves.
  const typed = shown();
  document.querySelector<HTMLFormElement>("dialog[open] form")?.requestSubmit();
  await expect.poll(() => document.querySelector("dialog[open]"), { interval: 10 }).toBeNull();
  return typed;
}

const SCENE = ["Scene title", "Location", "Date & time", "Environment", "Scene description"];
const BIBLE = BIBLE_KEYS.filter(
  (key) => !["characters", "relationship_history", "current_state", "story_timeline"].includes(key),
);

/** Each record with its address, the buttons that lead to its editors, and those that open a new one again. */
const EDITORS: [what: string, route: string, editors: string[][], back?: string[]][] = [
  [
    "the current scene",
    "scenes",
    [["Scene Notes", "Edit notes"], ...SCENE.map((field) => ["Current Scene", `Correct ${field}`])],
  ],
  ["a thread", "scenes", [["Open Threads", "Add story thread"]], ["Edit / Correct"]],
  ["a character", "cast", [["Edit character notes"]]],
  ["a relationship", "relationships", [["Edit relationship"]]],
  ["knowledge", "knowledge", [["Add Entry"]], ["Reveal", "Edit"]],
  ["a memory", "memories", [["Add Memory"]], ["Reveal", "Edit"]],
  ...BIBLE.map((key): [string, string, string[][], string[]] => [
    `the World Bible's ${key}`,
    bibleRoute(key),
    [["Add entry"]],
    key === "secrets_knowledge" ? ["Reveal", "Edit"] : ["Edit"],
  ]),
];

// Buttons are only found while they are visible, so the tests need a window of a known size.
beforeEach(() => page.viewport(1280, 800));

// All editors of a record are saved before the first is opened again. This way an editor that
// overwrites what an earlier one saved, such as two fields of the same scene, is noticed too.
test.each(EDITORS)("each field of %s is saved, and comes back in the same field", async (_, route, editors, back) => {
  const characters = ["Ines", "Wren"].map((name) => ({ id: name, name }));
  const items = [{ id: "pair", a: "Ines", b: "Wren" }];
  const { app } = await openTestApp({ world_bible: { characters }, relationship: { items } });
  app.navigate(route);
  const typed = [];
  for (const way of editors) typed.push(await fill(way));
  await app.model.refresh();
  for (const [at, way] of editors.entries()) {
    // A record that was added is now reached by its edit button, as the way that created it would
    // open an empty editor.
    await open(back ?? way);
    expect(shown()).toMatchObject(typed[at] ?? {});
    await open(["Cancel"]);
  }
});

/** The paths of all values in a record that have changed. */
const changedIn = (before: unknown, now: unknown, place = ""): string[] =>
  isRecord(before) || Array.isArray(before)
    ? Object.entries(before).flatMap(([name, value]) =>
        changedIn(value, Object(now)[name], place ? `${place}.${name}` : name),
      )
    : before === now
      ? []
      : [place];

// The last column lists each path that may differ, in the order of the sample. Only names that the
// sample has are compared, so a field that the save adds is not listed; that is how the knowledge
// case can expect none.
test.each<[route: string, way: string[], field: string, changed: string[]]>([
  ["cast", ["Edit character notes"], "notes", ["world_bible.characters.0.notes"]],
  ["relationships", ["Edit relationship"], "trust", ["relationship.items.0.trust", "relationship.items.0.revision"]],
  ["knowledge", ["Edit Of f1"], "details", []],
  [bibleRoute("overview"), ["Edit"], "description", ["world_bible.overview.0.description"]],
  ["scenes", ["Correct Environment"], "environment", ["scene.environment", "scene.revision"]],
  ["memories", ["Reveal", "Edit"], "summary", ["memories.0.what_happened"]],
])("in the %s, an edit of one word leaves all others as they are stored", async (route, way, field, changed) => {
  // The app gets a copy, since the sample itself is what the result is compared with at the end.
  const { app, stored } = await openTestApp(structuredClone(STATE));
  stored.memories.push(structuredClone(MEMORY));
  await app.model.refresh();
  app.navigate(route);
  await open(way);
  const control = document.querySelector<HTMLInputElement>(`dialog[open] [name=${field}]`) as HTMLInputElement;
  control.value = "Corrected.";
  document.querySelector<HTMLFormElement>("dialog[open] form")?.requestSubmit();
  await expect.poll(() => document.querySelector("dialog[open]"), { interval: 10 }).toBeNull();
  expect(changedIn({ ...STATE, memories: [MEMORY] }, { ...stored.state, memories: stored.memories })).toEqual(changed);
});

// Both entries are plain strings and the first of their lists, so neither an id nor the position
// alone can tell their drafts apart.
test("half-written words stay with their entry, even if entries were stored without ids", async () => {
  const { app } = await openTestApp({ world_bible: { locations: ["Hall"], core_canon: ["Law"] } });
  const words = async (route: string) => {
    app.navigate(route);
    await open(["Edit"]);
    return document.querySelector<HTMLTextAreaElement>("dialog[open] [name=description]") as HTMLTextAreaElement;
  };
  const about = await words(bibleRoute("locations"));
  about.value = "The hall burnt down.";
  // Setting a value from a script fires no event, so the one that typing would cause is sent by
  // hand. It bubbles to reach listeners further up.
  about.dispatchEvent(new InputEvent("input", { bubbles: true }));
  await open(["Cancel"]);
  expect((await words(bibleRoute("core_canon"))).value).toBe("");
  await open(["Cancel"]);
  expect((await words(bibleRoute("locations"))).value).toBe("The hall burnt down.");
});

test("an entry that has only a title can be corrected without filling in anything else", async () => {
  const { app, stored } = await openTestApp({ world_bible: { locations: ["Hal"] } });
  stored.memories.push({ id: "m", title: "The bel", what_happened: "It rang." });
  await app.model.refresh();
  const correct = async (route: string, field: string, words: string) => {
    app.navigate(route);
    await open(["Edit"]);
    const control = document.querySelector<HTMLInputElement>(`dialog[open] [name=${field}]`) as HTMLInputElement;
    control.value = words;
    // Unlike submit(), this runs the browser's checks first, so an empty required field would keep
    // the dialog open and fail the test.
    document.querySelector<HTMLFormElement>("dialog[open] form")?.requestSubmit();
    await expect.poll(() => document.querySelector("dialog[open]"), { interval: 10 }).toBeNull();
  };
  await correct(bibleRoute("locations"), "name", "Hall");
  await correct("memories", "title", "The bell");
  expect(stored).toMatchObject({
    state: { world_bible: { locations: [{ title: "Hall" }] } },
    memories: [{ title: "The bell", who_remembers: [] }],
  });
});
