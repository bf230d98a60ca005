/*
 * Starts the real app in a test's page on top of a fake service, and returns the service's members
 * together with helpers that act as a member would: press a control, read the toast, answer a
 * dialog. The page, its address and `window.RerozoraBackend` are shared, so each call replaces
 * what the one before left there.
 */
import type { Backend } from "../../backend/client";
import type { Fields } from "../../kit/read";
import { fakeService } from "../model/fake-service";
import { testBackend, testModel } from "../model/test-model";
import { TOOLS } from "../tools/all";
import { createApp } from "./create-app";
import type { Tool, ToolHandlers } from "./tool";

const RP = "11111111-1111-4111-8111-111111111111";

/** Opens the whole app on a test's page, with a fake service that stores one RP. */
export async function openTestApp(
  state: Record<string, Fields> = {},
  messages: Fields[] = [],
  tools: readonly (Tool | ToolHandlers)[] = [],
) {
  const service = fakeService(state, messages);
  const backend = {
    ...testBackend("member", { edge: service.edge, rpc: async () => null }),
    async uploadImage(picture: string) {
      await service.edge("zeduzururizi-images", "upload");
      return picture && "https://pictures.example/uploaded.png";
    },
  };
  window.RerozoraBackend = backend as unknown as Backend;
  // A bare query also drops the hash of the former address, and `null` clears the stored history
  // state.
  history.replaceState(null, "", `?rp=${RP}`);
  const root = document.createElement("div");
  root.id = "app";
  document.body.replaceChildren(root);
  // The test's tools come last, so they replace built-in ones with the same route, action or form.
  const app = await createApp(root, {
    model: testModel(backend, RP),
    tools: [...TOOLS, ...tools],
    hash: false,
  });
  // Forgets the calls made while opening. The array is emptied in place, because the returned
  // object shares it.
  service.calls.length = 0;

  const find = <Kind extends HTMLElement = HTMLElement>(selector: string): Kind => {
    const element = root.querySelector<Kind>(selector);
    if (!element) throw new Error(`Nothing on the page is ${selector}.`);
    return element;
  };
  return {
    ...service,
    app,
    root,
    find,
    press: (action: string) => find(`[data-action="${action}"]`).click(),
    said: () => find("#toast").textContent,
    isAsking: () => find<HTMLDialogElement>("dialog").open,
    /** Fills the fields of the open dialog and submits it. */
    answer(values: Record<string, string> = {}) {
      for (const [name, value] of Object.entries(values)) {
        find<HTMLInputElement>(`#dialog-form [name="${name}"]`).value = value;
      }
      // Unlike `submit()`, this validates the fields and fires the submit event.
      find<HTMLFormElement>("#dialog-form").requestSubmit();
    },
  };
}
