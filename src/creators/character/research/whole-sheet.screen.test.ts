/*
 * Plays one long session of whole-sheet research against a document, with a mock in place of the
 * transport. Each part builds on the state left by the one before: a search without a name, a
 * chosen source, a renamed character, an applied result, and last an answer from another source.
 */
import { expect, it, vi } from "vitest";
import { elementOf, html } from "../../../kit/html";
import { publish } from "../../../kit/publish";
import type { Fields } from "../../../kit/read";
import { characterIdentity } from "../steps/identity";
import { wholeSheetResearch } from "./whole-sheet";

const PAGE = "https://example.com/mira";
/**
 * Five values, of which three can be suggested: the age reads as 16, which is below 18, and
 * `weather` isn't a field of the sheet. That leaves the description, the occupation and the
 * species.
 */
const FOUND = {
  fields: {
    public_description: "A pilot.",
    identity: { age: "aged 16", occupation: "Pilot" },
    lore: { species: "Human", weather: "Rain" },
  },
  field_sources: { public_description: PAGE, identity: { occupation: [PAGE] } },
};

it("researches the whole sheet once a source is chosen, and adds nothing after the name was changed", async () => {
  document.body.append(
    elementOf(html`<div id="creator-page"></div>`),
    elementOf(html`<div id="internet-autofill"></div>`),
  );
  const invoke = vi.fn(
    async (_: string, { action }: Fields): Promise<unknown> =>
      action === "resolve" ? { candidates: [{ url: PAGE, title: "Mira", recommended: true }] } : FOUND,
  );
  // Has to come before `wholeSheetResearch`, which looks for the transport while it sets up the
  // panel. `characterIdentity` comes in between, because the research also needs that page's
  // fields and interface.
  publish("RerozoraCharacterAutofillTransport", { invoke });
  characterIdentity();
  wholeSheetResearch();

  const field = (id: string) => document.getElementById(id) as HTMLInputElement;
  const type = (id: string, text: string) => {
    field(id).value = text;
    field(id).dispatchEvent(new Event("input", { bubbles: true }));
  };
  const press = (id: string) => field(id).click();
  // Polls, because the status changes only after the mock's promises have settled.
  const says = (text: string) => expect.poll(() => field("autofill-status").textContent).toBe(text);
  const use = () => document.querySelector<HTMLElement>("#autofill-sources button")?.click();

  press("autofill-find");
  await says("Enter a Character Name above before searching.");
  expect(document.activeElement).toBe(field("character-name"));
  type("character-name", "Mira");
  press("autofill-find");
  await says("1 possible source found. Choose one to continue.");
  use();
  await says("Research ready. Choose which details to add to your draft.");
  expect(invoke).toHaveBeenLastCalledWith(expect.anything(), { name: "Mira", source: "", selected_source_url: PAGE });
  // The species has no source, so it is offered but not ticked.
  expect(field("autofill-count").textContent).toBe("2 selected / 3 suggestions");

  type("character-name", "Orlin");
  press("autofill-apply");
  await says("Name or universe changed. Search again before applying.");
  // Typing the old name again is enough: the suggestions were kept, and they apply without a new
  // search.
  type("character-name", "Mira");
  press("autofill-apply");
  await says("2 fields applied to your local character draft ✓ (review before publishing)");
  expect([field("character-description").value, field("identity-occupation").value]).toEqual(["A pilot.", "Pilot"]);

  invoke.mockImplementationOnce(async () => ({ candidates: [{ url: PAGE }] }));
  press("autofill-find");
  await says("1 possible source found. Choose one to continue.");
  // Holds for one call only. Its address differs from the chosen `PAGE`, which makes `read` throw.
  invoke.mockImplementationOnce(async () => ({ ...FOUND, selected_source_url: "https://example.com/other" }));
  use();
  await says("The results came from a different source, so they were discarded.");
});
