/*
 * Runs the model against a local backend that is started once and shared, with one new member
 * making its calls. The test holds a reply midway, changes the draft and the commands meanwhile,
 * and then checks what is left of both.
 */
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { startBackend } from "../../../local-backend/server";
import { localBackendAt, type TestMember } from "../../../local-backend/testing";
import { storeOf } from "../../kit/storage-double";
import { backendOver, modelOver } from "./model-double";
import { displayedVariant } from "./turns";
import type { ConnectedRpModel, RpBackend } from "./types";

let server: Awaited<ReturnType<typeof startBackend>>;
let local: ReturnType<typeof localBackendAt>;
let member: TestMember;
let backend: RpBackend;

beforeAll(async () => {
  server = await startBackend();
  local = localBackendAt(server.origin);
  member = await local.newMember();
  backend = backendOver(member.id, {
    edge: (name, action, input) => local.edge(member, name, action, input),
    rpc: (name, input) => local.rpc(member, name, input),
  });
}, 60_000);
afterAll(() => server.close());

/**
 * Without an id this opens a new RP, and each call gets its own storage unless one is passed in.
 */
const opened = async (rpId?: string, storage = storeOf()) =>
  modelOver(backend, rpId ?? (await local.newRp(member)), { storage }).init();
const prompts = (model: ConnectedRpModel) => model.rp.turns.map(({ prompt }) => prompt?.content ?? null);
const shown = (model: ConnectedRpModel) => displayedVariant(model.controller.latest())?.id;
const CHAT = "zeduzururizi-chat";

describe("a reply", () => {
  test("takes the draft that was sent and the commands that went with it, and nothing newer", async () => {
    const model = await opened();
    model.set("commands", [{ id: "1", text: "Slow down.", kind: "ooc" }]);
    model.data.draft = "Hello there ";
    const held = await local.hold({ call: CHAT });
    const sent = model.run("user", "Hello there");
    // Only one reply runs at a time, so this second request gives false while the first is held.
    expect(await model.run("ai")).toBe(false);
    // The request has fixed its list of commands by now. Added any earlier, command 2 could be
    // sent along with command 1.
    await held.arrived();
    model.data.commands.push({ id: "2", text: "Speed up.", kind: "ooc" });
    model.data.draft = "And then";
    await held.release();
    expect(await sent).toBe(true);
    expect(prompts(model).at(-1)).toBe("Hello there");
    expect(model.data.draft).toBe("And then");
    // Command 1 went with the request and is gone; command 2 came later and waits for the next
    // one.
    expect(model.data.commands.map(({ id }) => id)).toEqual(["2"]);
  });
});
