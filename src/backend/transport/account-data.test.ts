import { describe, expect, it } from "vitest";
import { storeOf } from "../../kit/storage-double";
import { recoveryCopies } from "../recovery-copies";
import { accountDataOver } from "./account-data";

const HAND_OVER = { "rerozora-rp-cast-result": "cast" };
const without = (values: Record<string, string>, ...keys: string[]) =>
  Object.fromEntries(Object.entries(values).filter(([key]) => !keys.includes(key)));

describe("the device's data follows the member", () => {
  it("waits in a stash while its owner is away and comes back to the letter", () => {
    const data = { "rerozora-personas": '{"personas":["Ünï"]}', "rerozora-draft": "{}" };
    const device = storeOf({ ...data, "rerozora.account.owner": "a", "rerozora-app-preferences": "{}" });
    const tab = storeOf(HAND_OVER);
    const scope = accountDataOver(device, tab);

    scope("a");
    expect(tab.all()).toEqual(HAND_OVER);
    scope(null);
    expect(device.all()).toEqual({
      "rerozora.account.owner": "",
      "rerozora-app-preferences": "{}",
      "rerozora.account.v1.a": JSON.stringify(data),
    });
    expect(tab.all()).toEqual({});
    scope("a");
    expect(without(device.all(), "rerozora.account.reserve")).toEqual({
      ...data,
      "rerozora.account.owner": "a",
      "rerozora-app-preferences": "{}",
    });
  });

  it("keeps what a visitor made but their profile, and sets aside what the member's stash replaces", () => {
    const device = storeOf({
      "rerozora-profile": "visitor",
      "rerozora-personas": "visitor",
      "rerozora-draft": "visitor",
      "rerozora.account.v1.b": '{"rerozora-draft":"b"}',
    });
    accountDataOver(device, storeOf())("b");
    const [copy = ""] = recoveryCopies(device);
    expect(without(device.all(), "rerozora.account.reserve")).toEqual({
      "rerozora-personas": "visitor",
      "rerozora-draft": "b",
      "rerozora.account.owner": "b",
      [copy]: "visitor",
    });
    expect(copy).toMatch(/^rerozora\.sync\.backup\.b\.rerozora-draft\.[0-9a-z]+\.[0-9a-z]{6}$/);
  });

  it("leaves an unreadable stash alone and lets the server's copy decide", () => {
    const device = storeOf({
      "rerozora-personas": "a",
      "rerozora.account.owner": "a",
      "rerozora.account.v1.b": "{broken",
      "rerozora.sync.b": "{}",
    });
    accountDataOver(device, storeOf())("b");
    expect(without(device.all(), "rerozora.account.reserve")).toEqual({
      "rerozora.account.owner": "b",
      "rerozora.account.v1.a": '{"rerozora-personas":"a"}',
      "rerozora.account.v1.b": "{broken",
    });
  });

  it.each([2_600, 3_100, 9_000])("never loses or shows a value on a device that holds %i characters", (limit) => {
    const picture = "x".repeat(1_800);
    const data = { "rerozora-draft": picture, "rerozora-personas": '"""""""'.repeat(20), "rerozora-favorites": "[]" };
    const device = storeOf({}, limit);
    const scope = accountDataOver(device, storeOf());
    scope("a");
    for (const [key, text] of Object.entries(data)) {
      if (!device.write(key, text)) {
        device.remove("rerozora.account.reserve");
        expect(device.write(key, text)).toBe(true);
      }
    }
    scope("b");
    expect(Object.keys(data).map((key) => device.read(key))).toEqual([null, null, null]);
    device.write("rerozora-draft", "b's");
    scope("a");
    expect(Object.keys(data).map((key) => device.read(key))).toEqual(Object.values(data));
    scope("b");
    expect(device.read("rerozora-draft")).toBe("b's");
  });
});
