/*
 * Runs cloud sync in a document with a fake account that has notes which the device lacks, and
 * checks that they stay off the device.
 */
import { afterEach, expect, it, vi } from "vitest";
import { deviceStore } from "../../kit/storage";
import type { Backend } from "../client";
import { OWNER_KEY } from "../transport/account-data";
import { cloudSync } from "./cloud-sync";
import { fakeAccount } from "./fake-account";

const NOTES = "rerozora-favorite-details";

afterEach(() => {
  document.querySelector("dialog")?.remove();
  localStorage.clear();
  vi.restoreAllMocks();
});

it("while a page can't reload, it doesn't store newer notes: the next note that is typed there would replace them", async () => {
  const copies = fakeAccount();
  copies.put(NOTES, '{"rp:dawn":{"note":"Written on the phone"}}');
  // Has to be the id that `user()` returns below, or the device's data would count as someone
  // else's.
  deviceStore.write(OWNER_KEY, "a");
  window.RerozoraBackend = {
    ready: Promise.resolve(),
    user: () => ({ id: "a" }),
    edge: copies.edge.bind(copies),
  } as unknown as Backend;

  const dialog = document.body.appendChild(document.createElement("dialog"));
  dialog.showModal();
  cloudSync();
  await window.RerozoraCloudSync?.sync();
  expect(deviceStore.read(NOTES)).toBeNull();

  // The dialog no longer stands in the way after this, but the page is hidden, and the notes still
  // have to wait.
  vi.spyOn(document, "visibilityState", "get").mockReturnValue("hidden");
  dialog.close();
  await window.RerozoraCloudSync?.sync();
  expect(deviceStore.read(NOTES)).toBeNull();
});
