/*
 * Lets the author choose where the story opens: one of the world's known places or a place of its
 * own. The stored `locationId` decides everything that is shown, namely the options, the fields
 * for an own place and the details below. A change is stored first and then drawn from the
 * scenario again, so the page follows the stored value.
 */
import { listChanged } from "../../../kit/choose-option";
import { attributes, draw, html, type Markup } from "../../../kit/html";
import { partOf } from "../../../kit/part-of";
import type { Scenario } from "../record";
import { OWN_PLACE } from "../scene";
import type { StepTools } from "../step-page";

/** Returns a function that shows the place again. */
export function placeChoice(root: HTMLElement, { now, change }: StepTools): () => void {
  const select = partOf<HTMLSelectElement>(root, "#place");
  // Leaves out empty texts, so no separator is left hanging: "Old Mill" with an empty type gives
  // just "Old Mill".
  const join = (between: string, ...texts: string[]) => texts.filter(Boolean).join(between);

  function show(): void {
    const { sceneSetup, worldSetup } = now();
    const { locationId } = sceneSetup;
    const places = new Map([
      ["", "Choose a Known Place…"],
      ...worldSetup.locations.map(({ id, name, placeType }) => [id, join(" · ", name, placeType)] as const),
      [OWN_PLACE, "+ Use a different / new place"],
    ]);
    // Without an option for a removed place the browser would display the first one, as if nothing
    // had been chosen, while the old id is still stored.
    if (!places.has(locationId)) places.set(locationId, "Previously selected place (no longer in Known Places)");
    draw(
      select,
      html`${[...places].map(
        ([id, words]) => html`<option value="${id}" ${attributes({ selected: id === locationId })}>${words}</option>`,
      )}`,
    );
    listChanged(select);
    partOf(root, "[data-own-place]").hidden = locationId !== OWN_PLACE;
    draw(partOf(root, "#place-details"), locationId === OWN_PLACE ? html`` : detailsOf(locationId, now()));
  }

  function detailsOf(id: string, { worldSetup }: Scenario): Markup {
    const known = worldSetup.locations.find((each) => each.id === id);
    // The empty id has to be told apart from an unknown one, or a scenario without a choice would
    // get the warning about a removed place.
    if (!id) return html`<p class="step-hint">Choose a Known Place, or add a separate opening location.</p>`;
    if (!known) {
      return html`<p class="entry-warning">This place was removed from Known Places. Choose another location.</p>`;
    }
    const { name, placeType, district, access, details, interior, storyUse } = known;
    // Empty entries in this list draw no paragraph.
    const lines = [
      join(" · ", placeType, district, access),
      details,
      interior && `Interior: ${interior}`,
      storyUse && `Story use: ${storyUse}`,
    ];
    return html`<div class="entry-card">
      <div class="entry-words"><h3>${name}</h3>${lines.map((line) => line && html`<p>${line}</p>`)}</div>
    </div>`;
  }

  select.addEventListener("change", () => {
    // Has to come before `show`, which reads the choice back from the scenario.
    change(new Map([["sceneSetup.locationId", select.value]]));
    show();
  });
  return show;
}
