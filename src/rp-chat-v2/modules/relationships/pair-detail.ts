/*
 * Draws the detail of one pair: names and pictures, tags, one of four views, and the buttons.
 * Nothing is handled here: the buttons carry `data-action` or `data-tab`, which the `pressed`
 * handler in relationships.ts reads. The chosen view decides through `LABELS` which fields of
 * `PAIR_FIELDS` appear and under what label, and `MORE` holds fixed text to go below them.
 */
import { icon } from "../../../chat-ui/ui-components";
import { html, type Markup, type MarkupValue } from "../../../kit/html";
import type { PairPortraits } from "./pair-portraits";
import { PAIR_FIELDS, type RelationshipPair } from "./pairs";

export const DETAIL_TABS = ["Overview", "History", "Dynamics", "Notes"] as const;
export type DetailTab = (typeof DETAIL_TABS)[number];

/** Everything about one pair. */
export const pairDetail = (pair: RelationshipPair, tab: DetailTab, { portraitsOf, namesOf }: PairPortraits): Markup =>
  html`<section class="srl-detail" aria-label="Relationship detail">
    <button type="button" class="btn module-to-list" data-action="mobile-back" aria-label="Back to relationships">
      ${icon("back")}All relationships
    </button>
    <header class="srl-detail-head">
      ${portraitsOf(pair)}
      <h2>${namesOf(pair)}</h2>
      <p>${pair.phase || "Relationship"}</p>
      ${tagChips(pair)}
      <div class="srl-actions">${action("edit", html`${icon("edit")}Edit`)}${action("remove", "Remove")}</div>
    </header>
    <div class="module-tabs" role="group" aria-label="Relationship detail">
      ${DETAIL_TABS.map(
        (title) =>
          html`<button type="button" class="btn" data-tab="${title}" data-key="${title}"
            aria-pressed="${String(title === tab)}">${title}</button>`,
      )}
    </div>
    <div data-key="${tab}"><dl class="srl-fields">${fields(pair, tab)}</dl>${MORE[tab]}</div>
    <footer class="srl-detail-foot">
      <span class="muted">Shared with World Bible</span>
      ${action("world-bible", html`${icon("world_bible")}View in World Bible`)}
      ${action("edit", html`${icon("edit")}Edit relationship`)}
    </footer>
  </section>`;

const action = (name: string, label: MarkupValue): Markup =>
  html`<button type="button" class="btn" data-action="${name}">${label}</button>`;

/** By view: the property of `PAIR_FIELDS` that has the field's label there. */
const LABELS = { Overview: "overview", History: "history", Dynamics: "dynamics", Notes: "notes" } as const;

/**
 * The same field can appear in several views under different labels: `summary` is "Relationship
 * summary" in Overview and "Current relationship notes" in Notes. A field without a label for the
 * view is left out, as `history` is in Overview.
 */
const fields = (pair: RelationshipPair, tab: DetailTab): Markup[] =>
  PAIR_FIELDS.flatMap((field) => {
    const label = (field as Partial<Record<string, string>>)[LABELS[tab]];
    if (!label) return [];
    const text = pair[field.name];
    return html`<div class="${"isLine" in field && "srl-line"}">
      <dt>${label}${pair.locks[field.name] && html`<span class="pill" title="Manual field lock"> Locked</span>`}</dt>
      <dd class="${!text && "muted"}">${text || "Not established yet"}</dd>
    </div>`;
  });

/**
 * Built once when the module loads, so `action` has to be defined above it. Overview and Notes
 * have no entry.
 */
const MORE: Partial<Record<DetailTab, Markup>> = {
  History: html`
    <p class="muted">
      VESK updates history from accepted canon when the player continues the RP. An old rerolled response must never
      leave behind a canonical change.
    </p>
    ${action("open-timeline", html`${icon("timeline_events")}View timeline events`)}
  `,
  Dynamics: html`<p class="muted">
    Thoughts and feelings are not automatically known to other characters. Possible emotions remain interpretations.
  </p>`,
};

/**
 * Gives false rather than an empty wrapper when there are no tags.
 */
export const tagChips = ({ tags }: RelationshipPair): Markup | false =>
  tags.length > 0 &&
  html`<span class="srl-tags">
    ${tags.map((tag) => html`<span class="srl-tag srl-tag--${toneOf(tag)}">${tag}</span>`)}
  </span>`;

/**
 * The first match decides the tone, so the order matters: a tag "Trust under tension" is "danger",
 * not "green".
 */
const TONES: readonly (readonly [RegExp, string])[] = [
  [/tension/, "danger"],
  [/trust|close/, "green"],
  [/protect/, "blue"],
];

/**
 * The patterns are in lower case, so the tag is lowered first. A tag that matches none of them
 * gets "purple".
 */
const toneOf = (tag: string): string => TONES.find(([words]) => words.test(tag.toLowerCase()))?.[1] ?? "purple";
