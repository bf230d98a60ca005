/*
 * Shows a card for each cast member, with a tick for being on scene and, once ticked, a field for
 * the starting position. Ticks and positions are stored apart, under `sceneSetup.presentCast` and
 * `sceneSetup.positions`. After either changes, everything is drawn again from the record, which
 * also updates the count and the list of relationships between those present.
 */
import { attributes, draw, html, type Markup } from "../../../kit/html";
import { partOf } from "../../../kit/part-of";
import { redraw } from "../../../kit/redraw";
import { portraitStyle } from "../../../kit/sample-portrait";
import { onEntry } from "../../shared/controls";
import type { People } from "../sheets";
import type { StepTools } from "../step-page";
import "./present-cast.css";

/** Who is there when the story opens. Returns a function that shows it again. */
export function presentCast(root: HTMLElement, { now, people, page, change }: StepTools): () => void {
  const list = partOf(root, "#present");

  function show(): void {
    const { sceneSetup, castSetup } = now();
    const known = people();
    // Filtering the cast, not the stored list, gives the cast's order and leaves out ids that are
    // no longer in it. With cast A, B, C and stored C, X, A, the result is A, C and the count is
    // 2.
    const present = known.cast.filter((id) => sceneSetup.presentCast.includes(id));
    partOf(root, "#present-count").textContent = `${present.length} on scene`;
    const cards = known.cast.map((id) => {
      // An empty role counts as none, so clearing it brings back the sheet's role, or the general
      // words if that is empty too.
      const role = castSetup.roles[id] || known.sheet(id)?.role || "Scenario character";
      return presentCard(id, known, role, present.includes(id), sceneSetup.positions[id] ?? "");
    });
    redraw(
      list,
      cards.length > 0
        ? html`${cards}`
        : html`<p class="step-hint">
          No characters in your scenario yet. Add them in Step 2, then select who starts On Scene.
        </p>`,
    );
    // Both ends must be on scene: with A and B ticked but not C, the link A–B is listed and A–C
    // isn't.
    const joinedOnScene = castSetup.relationships.filter(({ a, b }) => present.includes(a) && present.includes(b));
    draw(
      partOf(root, "#connections"),
      html`${
        joinedOnScene.length > 0 &&
        html`
          <h3>Relevant Cast Connections</h3>
          <ul class="plain-lines">
            ${joinedOnScene.map(
              ({ a, b, type, status, dynamics }) =>
                html`<li>
                  ${known.label(a)} ↔ ${known.label(b)} · ${[type, status, dynamics].filter(Boolean).join(" · ")}
                </li>`,
            )}
          </ul>
        `
      }`,
    );
  }

  onEntry(list, new AbortController().signal, (field) => {
    const { presentCast: present, positions } = now().sceneSetup;
    const id = field.dataset.person ?? "";
    // Both fields of a card carry the same `data-person`, so the type of the field decides which
    // value is written.
    if (field instanceof HTMLInputElement && field.type === "checkbox") {
      const others = present.filter((each) => each !== id);
      // Unticking leaves the position in the record, so it appears again when the character is
      // ticked once more.
      change(new Map([["sceneSetup.presentCast", field.checked ? [...others, id] : others]]));
    } else page.enter(new Map([["sceneSetup.positions", { ...positions, [id]: field.value }]]));
    show();
  });
  return show;
}

function presentCard(id: string, people: People, role: string, isPresent: boolean, position: string): Markup {
  const sheet = people.sheet(id);
  const name = sheet?.name || "Missing Character Sheet";
  // A member whose sheet is missing gets a card too, and can therefore still be taken off the
  // scene. The position may have 200 characters, or as many as a longer stored one already has.
  return html`<div class="entry-card present-card" data-key="${id}">
    <label>
      <input type="checkbox" data-person="${id}" aria-label="${name} on scene" ${attributes({ checked: isPresent })}>
      <span class="cast-portrait" style="${portraitStyle({ image: sheet?.image, portrait: sheet?.portrait })}"></span>
      <span><strong>${name}</strong><small>${role}</small></span>
    </label>
    ${
      isPresent &&
      html`<input type="text" data-person="${id}" value="${position}" maxlength="${Math.max(200, position.length)}"
        autocomplete="off" placeholder="Where are they? E.g. beside the doorway" aria-label="${name} starting position">`
    }
  </div>`;
}
