/*
 * Checks which titles `storiesOf` gives, and in what order, for personas and account answers that
 * lead to its different results.
 */
import { expect, it } from "vitest";
import { readPersona } from "../../device/personas";
import { readSavedRps } from "../../service/stories";
import { storiesOf } from "./played-stories";

/**
 * "Rain" has the earlier `updated_at` but stands first, so the expected order needs the sorting.
 */
const ACCOUNT = readSavedRps([
  { id: "s0", title: "Rain", persona_id: "p1", updated_at: "1" },
  { id: "s1", title: "Ferry", persona_id: "p1", updated_at: "2" },
  { id: "s2", title: "Fog", persona_id: "p2", updated_at: "1" },
]);

// `storiesOf` gives null while the account is unknown, which `?.map` turns into `undefined`. An
// empty list means that there are none.
it.each([
  ["the account's stories with them, the latest first", { id: "p1" }, ACCOUNT, ["Ferry", "Rain"]],
  ["no story of the account", { id: "p3" }, ACCOUNT, []],
  ["stories that aren't known until the account answers", { id: "p1" }, null, undefined],
  ["the stories that are stored with them", { id: "p1", recentRps: [{ title: "Long ago" }] }, ACCOUNT, ["Long ago"]],
  ["no story, if they are a copy that isn't in the account", { id: 1_767_225_600_000 }, null, []],
])("a persona was played in %s", (_, persona, account, titles) =>
  expect(storiesOf(readPersona(persona), account)?.map(({ title }) => title)).toEqual(titles),
);
