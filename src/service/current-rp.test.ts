/*
 * Checks when `readCurrentRp` reads an RP again, using a fake `edge` that records each action and
 * a clock that only bundle reads move forward.
 */
import { expect, test } from "vitest";
import { readCurrentRp } from "./current-rp";
import type { Service } from "./service";

test.each([
  ["a quick read is current", 100, ["get_rp_bundle"], "1"],
  [
    "a slow one is read again when another device has saved",
    5000,
    ["get_rp_bundle", "list_rps", "get_rp_bundle", "list_rps"],
    "2",
  ],
])("%s", async (_name, takes, expected, revision) => {
  const calls: string[] = [];
  let time = 0;
  let updated_at = "1";
  const edge = async (_function: string, action: string | null) => {
    calls.push(String(action));
    if (action === "list_rps") return [{ id: "rp", updated_at }];
    // Built before the stamp changes: the slow first read holds "1" while the list says "2", and
    // the second read matches the list.
    const answer = { conversation: { updated_at } };
    time += takes;
    updated_at = "2";
    return answer;
  };
  const rp = await readCurrentRp({ edge } as unknown as Service, "rp", () => time);
  expect([calls, rp.conversation.updated_at]).toEqual([expected, revision]);
});
