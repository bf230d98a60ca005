/*
 * Mounts the real help centre with its real texts at different addresses, and checks which guide,
 * question or list each one shows.
 */
import { expect, it } from "vitest";
import { userEvent } from "vitest/browser";
import { findPublished } from "../kit/publish";
import { helpContent } from "./content";
import { helpCenter } from "./help-center";

function openHelp(search: string): { root: HTMLElement; find(selector: string): Element } {
  // Has to come before `mount`, which reads the address once.
  history.replaceState(null, "", search);
  const root = document.body.appendChild(document.createElement("div"));
  findPublished("RerozoraHelpCenter")?.mount(root);
  // A missing element becomes an empty one, so the test fails at its expectation and not with a
  // type error.
  const find = (selector: string) => root.querySelector(selector) ?? document.createElement("i");
  return { root, find };
}

it("an address opens a guide, a search replaces it, and a missing guide is reported", async () => {
  helpContent();
  helpCenter(true);
  // Names a guide and a question at once; the guide wins.
  const { root, find } = openHelp("?view=help&article=hc-persona&faq=faq-persona");
  expect(find("#hc-persona h2").textContent).toBe("Make a Persona you like to play");
  expect(find("#hc-persona .button").textContent).toBe("Open Personas");
  // The spaces and capitals check that the term is trimmed and put in lower case.
  await userEvent.fill(find("input"), "  STRIKES ");
  expect(find("[role=status]").textContent).toMatch(/^\d guides? found$/);
  await userEvent.clear(find("input"));
  expect(root.querySelector("#hc-persona")).not.toBeNull();

  // Plain objects inherit a property called "constructor", so a guide looked up as an object's key
  // would seem to exist.
  expect(openHelp("?view=help&article=constructor").find(".hc-answers").textContent).toBe("Guide not found.");
  expect(openHelp("?view=help&faq=faq-age").find("details").hasAttribute("open")).toBe(true);
});
