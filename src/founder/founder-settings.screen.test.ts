/*
 * Runs the model form and the autofill gateway in a page against a fake backend. `isFounder`
 * decides whether its `rpc` answers, so the same form is first refused and then saved. The gateway
 * is tried before and after the texting gate grants access, so the order of the steps matters.
 */
import { expect, test } from "vitest";
import { findPublished } from "../kit/publish";
import { autofillGateway } from "./autofill-gateway";
import { betaUi } from "./beta-ui";

test("the founder chooses a model, and nobody else is shown a choice", async () => {
  const calls: unknown[] = [];
  let isFounder = false;
  const rpc = async (name: string, given?: unknown) => {
    if (!isFounder) throw new Error("Not for you.");
    // Only accepted calls are recorded, which leaves the save as the last one.
    calls.push([name, given]);
    return { models: [{ key: "deep", label: "Deep" }], selected_model: "deep" };
  };
  // Returns its arguments, so the result of `capabilities` shows exactly what was sent.
  const edge = async (...given: unknown[]) => given;
  window.RerozoraBackend = { rpc, edge, requireUser: async () => ({ id: "f" }) } as never;
  document.body.innerHTML = "<main></main>";
  const place = document.querySelector("main");
  betaUi();
  await findPublished("RerozoraBetaUI")?.models(place);
  expect(place?.textContent).toBe("Model selection is available only to the Founder account.");
  isFounder = true;
  await findPublished("RerozoraBetaUI")?.models(place);
  const list = place?.querySelector("select");
  expect(list?.value).toBe("deep");
  // The empty value is automatic routing and has to reach the server as null.
  if (list) list.value = "";
  place?.querySelector("form")?.requestSubmit();
  // Saving is asynchronous, so the message is awaited before the recorded calls are looked at.
  await expect.poll(() => place?.querySelector("[role=status]")?.textContent).toMatch(/^Model preference saved/);
  expect(calls.at(-1)).toEqual(["zeduzururizi_founder_set_model_v2", { p_model_key: null }]);

  autofillGateway();
  const gateway = findPublished("RerozoraUnifiedAutofillV2");
  // No gate is published yet, but these two errors come first because `dispatch` checks its
  // arguments before it asks the gate.
  await expect(gateway?.dispatch("scene", "rp")).rejects.toThrow("Unsupported Autofill module.");
  await expect(gateway?.dispatch("memories", "")).rejects.toThrow("RP required.");
  await expect(gateway?.capabilities()).rejects.toThrow("Founder-only staging feature.");
  window.RerozoraTextingGate = { granted: () => true } as never;
  expect(await gateway?.capabilities()).toEqual([
    "zeduzururizi-character-autofill",
    "capabilities",
    { api_version: 2 },
  ]);
});
