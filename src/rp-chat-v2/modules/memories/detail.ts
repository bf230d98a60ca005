/*
 * Draws the text of an opened memory and resolves ids into something readable: people through a
 * function of the caller, related records through a list that the caller passes. The lookup of a
 * related record is exported, so that the code that opens a link finds the same record whose label
 * the button shows.
 */
import { attributes, html, type Markup } from "../../../kit/html";
import { type Fields, looseTextOf } from "../../../kit/read";
import { DEFAULT_ILLUSTRATION, type StoryMemory } from "./records";

interface DetailContext {
  nameOf(id: string): string;
  linkables: readonly Fields[];
  inFolder(picture: string): string;
}

/** A memory to read: first its text, then who remembers it and how. */
export function memoryDetail(memory: StoryMemory, { nameOf, linkables, inFolder }: DetailContext): Markup {
  const { summary, whoRemembers, perspectives, relatedIds, origin, evidenceKind, image } = memory;
  // A perspective of nothing but spaces counts as not written. If none is left, a sentence takes
  // the place of the quotes.
  const writtenPerspectives = Object.entries(perspectives).filter(([, words]) => String(words).trim());
  return html`
    <img class="module-banner" src="${inFolder(image || DEFAULT_ILLUSTRATION)}" alt="">
    <p class="module-reading">${summary}</p>
    <h3>Who remembers?</h3>
    <p>${whoRemembers.map(nameOf).join(", ") || "Nobody assigned"}</p>
    <h3>Individual perspectives</h3>
    ${writtenPerspectives.length === 0 && html`<p class="muted">No differing perspectives established.</p>`}
    ${writtenPerspectives.map(
      ([id, words]) =>
        html`<blockquote class="module-voice"><strong>${nameOf(id)}</strong><p>${words}</p></blockquote>`,
    )}
    <h3>Related records</h3>
    ${relatedIds.length === 0 && html`<p class="muted">No records linked.</p>`}
    <div class="module-related">
      ${relatedIds.map(
        (id) =>
          html`<button type="button" class="btn" data-action="link" ${attributes({ "data-id": id, "data-key": id })}>
            ${labelOf(id, linkables)}
          </button>`,
      )}
    </div>
    <p class="muted">
      Source: ${origin} · ${evidenceKind === "fact" ? "Established event" : "Subjective interpretation"}
    </p>
  `;
}

/**
 * Record ids are compared as text, so a record with the number 7 as its id is found by "7".
 */
export const linkableOf = (id: string, linkables: readonly Fields[]): Fields | undefined =>
  linkables.find((record) => String(record.id) === id);

/**
 * Without a matching record, or with an empty label, the button shows the bare id.
 */
const labelOf = (id: string, linkables: readonly Fields[]): string =>
  looseTextOf(linkableOf(id, linkables)?.label) || id;
