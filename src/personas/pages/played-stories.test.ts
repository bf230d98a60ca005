import { expect, it } from "vitest";
import { readPersona } from "../../device/personas";
import { readSavedRps } from "../../service/stories";
import { storiesOf } from "./played-stories";

const ACCOUNT = readSavedRps([
  { id: "s0", title: "Rain", persona_id: "p1", updated_at: "1" },
  { id: "s1", title: "Ferry", persona_id: "p1", updated_at: "2" },
  { id: "s2", title: "Fog", persona_id: "p2", updated_at: "1" },
]);

it.each([
  ["those of the account that name them, the last one first", { id: "p1" }, ACCOUNT, ["Ferry", "Rain"]],
  ["none, as far as the account knows", { id: "p3" }, ACCOUNT, []],
  ["nothing that anybody knows yet", { id: "p1" }, null, undefined],
  ["what they have noted themselves", { id: "p1", recentRps: [{ title: "Long ago" }] }, ACCOUNT, ["Long ago"]],
  ["none, as a copy that the account doesn't have", { id: 1_767_225_600_000 }, null, []],
])("a persona was played in %s", (_, persona, account, titles) =>
  expect(storiesOf(readPersona(persona), account)?.map(({ title }) => title)).toEqual(titles),
);
