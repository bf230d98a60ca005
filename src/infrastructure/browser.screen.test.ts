/*
 * Runs the whole infrastructure layer in a real page, with hosts that offer nothing, everything,
 * or only adapters that fail or hang. `openSettings` sets the host's configuration first and then
 * starts the parts in the order they depend on each other. Most checks read the update panel's
 * text or the published layer, and they poll because the panel changes asynchronously.
 */
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { consent } from "../backend/consent";
import { pause } from "../kit/wait";
import { type Infrastructure, infrastructureLayer } from "./browser";
import { infrastructureCore } from "./core";
import { founderSections } from "./founder";

/** Gives the test's page the address of the settings page, by which it is recognised. */
function openSettings(infrastructure: object = {}, platform = "web"): Infrastructure {
  document.documentElement.dataset.root = "./";
  history.replaceState(null, "", "settings.html?view=about");
  Object.assign(window, { RerozoraFrontendConfig: { platform, buildInfo: { version: "2.1.0" }, infrastructure } });
  // Has to precede the layer, which returns without publishing anything if the core classes are
  // missing.
  infrastructureCore();
  infrastructureLayer();
  founderSections();
  consent();
  if (!window.RerozoraInfrastructure) throw new Error("no layer");
  return window.RerozoraInfrastructure;
}

/**
 * Read before any test changes the address, so that `afterEach` can restore it.
 */
const address = location.href;
const panelText = () => document.getElementById("sor-update-status")?.textContent ?? "";
const button = (name: string) =>
  Array.from(document.querySelectorAll("button")).find((each) => each.textContent === name) as HTMLButtonElement;

beforeEach(() => {
  localStorage.clear();
  document.body.replaceChildren(document.createElement("main"));
});
afterEach(() => {
  history.replaceState(null, "", address);
  // The layer does nothing if one is already published. Without this removal, the next test would
  // get the old layer with the old adapters.
  for (const name of Object.keys(window)) if (name.startsWith("Rerozora")) Reflect.deleteProperty(window, name);
});

it("works without a host", async () => {
  const layer = openSettings();
  // A second start must keep the first instance, since its listeners and state are already in use.
  infrastructureLayer();
  expect(window.RerozoraInfrastructure).toBe(layer);
  await expect.poll(panelText).toContain("Installed version: 2.1.0 · unavailable");
  expect(panelText()).toContain("Updates are unavailable until the app update service is connected.");
  expect(button("Check for updates").disabled).toBe(true);
  expect(await layer.health.track("account", "load", async () => 7)).toBe(7);
  expect([layer.remote.flag("social"), layer.remote.snapshot().status]).toEqual([true, "unavailable"]);
  await expect(layer.generation.request("hi")).rejects.toThrow("UNAVAILABLE");
  // Emptying `main` also removes the panel. The next line expects it to be put back without a new
  // start.
  document.querySelector("main")?.replaceChildren();
  await expect.poll(panelText).toContain("App updates");
});

it("with a complete host, an update waits for unsaved work and then starts at the first press", async () => {
  const activate = vi.fn();
  const registerSections = vi.fn();
  const release = { releaseId: "r", version: "2.2.0" };
  const layer = openSettings({
    webUpdates: { check: () => ({ state: "available", release }), ensureAllClientsSaved: () => true, activate },
    founderHost: { registerSections },
  });
  expect(registerSections).toHaveBeenCalledExactlyOnceWith(window.RerozoraFounderSections);
  await expect.poll(panelText).toContain("App updates");
  button("Check for updates").click();
  await expect.poll(panelText).toContain("Release 2.2.0");

  const field = document.createElement("input");
  document.body.append(field);
  // A focused field counts as possible unsaved work, even though nothing has been typed yet.
  field.focus();
  expect(button("Apply update").disabled).toBe(true);
  // Keeps the element itself. The button has to be enabled in place, because a replaced one could
  // lose a press that is under way.
  const before = button("Apply update");
  field.blur();
  await expect.poll(() => before.disabled).toBe(false);
  expect(button("Apply update")).toBe(before);

  // Work is open during the first press and ends right after it. That press must be dropped, not
  // saved up: `activate` is called once in total, by the second press.
  const done = layer.work.begin();
  before.click();
  done();
  expect(activate).not.toHaveBeenCalled();
  before.click();
  await expect.poll(panelText).toContain("restart required");
  expect(activate).toHaveBeenCalledOnce();

  // Typing makes the field unsaved, and only `markSaved` for that field makes the work safe again.
  field.dispatchEvent(new Event("input", { bubbles: true }));
  expect(layer.work.isSafe()).toBe(false);
  layer.work.markSaved(field);
  expect(layer.work.isSafe()).toBe(true);
});

/**
 * The two ways an adapter can let the layer down: a promise that never settles, and a synchronous
 * throw.
 */
const never = () => new Promise(() => {});
const fails = () => {
  throw new Error("secret");
};
it.each([
  ["fails", fails, "failed"],
  ["never answers", never, "checking"],
])("works if every adapter of the host %s", async (_, answer, state) => {
  const layer = openSettings({
    telemetry: { send: answer },
    telemetryConsent: true,
    remoteConfiguration: { load: answer },
    webUpdates: { check: answer, ensureAllClientsSaved: answer, activate: answer },
    generation: { request: answer, validateRequest: () => true, validateResponse: answer },
    founderHost: { registerSections: answer },
  });
  // The tracked work returns its own result, 7, whatever happens to the telemetry about it.
  expect(await layer.health.track("account", "load", async () => 7)).toBe(7);
  await expect.poll(panelText).toContain("App updates");
  button("Check for updates").click();
  await expect.poll(panelText).toContain(state);
  // Holds in both cases: a load that failed and one still waiting leave the configuration without
  // a valid document.
  expect(layer.remote.snapshot().status).toBe("unavailable");
});

it("sends telemetry if the host or the member allows it, and never once the member has refused", async () => {
  const refusal = { schemaVersion: 1, necessary: true, analytics: false, advertising: false, marketing: false };
  // Stored before the layer starts, because the saved choice is read at the start. It has to
  // outweigh the host's `telemetryConsent: true`.
  localStorage.setItem("rerozora.consent.2", JSON.stringify(refusal));
  const send = vi.fn();
  const layer = openSettings({ telemetry: { send }, telemetryConsent: true });
  // Clears earlier calls, reports one exception and waits a moment, so each answer reflects the
  // consent at that point only.
  const sends = async () => {
    send.mockClear();
    layer.health.exception();
    await pause(0);
    return send.mock.calls.length > 0;
  };
  expect(await sends()).toBe(false);
  await window.RerozoraConsent?.save({ analytics: true });
  expect(await sends()).toBe(true);
  // The text "true" is not the boolean `true`, so it counts as a refusal.
  window.dispatchEvent(new CustomEvent("rerozora:telemetry-consent", { detail: "true" }));
  expect(await sends()).toBe(false);
  await window.RerozoraConsent?.save({ analytics: true });
  // The same strictness applies to the host's setter. The member's new yes, two steps later,
  // allows sending again.
  layer.setTelemetryConsent("true");
  expect(await sends()).toBe(false);
  await window.RerozoraConsent?.save({ analytics: true });
  expect(await sends()).toBe(true);
});
