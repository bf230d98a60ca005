/*
 * Turns the state of a research panel into markup. panelMarkup lays out the card and its tools,
 * and passes the found sources to sourceMarkup and a review to reviewMarkup, which has its facts
 * drawn by factMarkup. Nothing here keeps state or listens to events. The data-research,
 * data-address and data-fact attributes are what panel.ts reads when the member presses or ticks
 * something, so names have to change in both places.
 */
import "./research.css";
import { attributes, html, type Markup } from "../../../kit/html";
import type { Fact, Source } from "../../../service/research";
import { isPrivate } from "../../shared/person-sheet";
import type { ResearchKind } from "./kind";
import type { PanelState } from "./panel";
import { type Review, textOfFact } from "./suggestions";

/**
 * An empty list of sources still draws the list, with a sentence that there are none, while null
 * leaves it out. The buttons in the list aren't disabled during a call, because the panel sets
 * sources to null before it starts one.
 */
export const panelMarkup = (
  kind: ResearchKind,
  { status, isRunning, sources, address, review }: PanelState,
): Markup => {
  const { id, parts, texts } = kind;
  // The ids end in the action's name, and panel.ts looks up the one for "find" or "research" to
  // give the focus back. Until a source is chosen, "find" stands out and "research" is quiet;
  // afterwards it's the other way round.
  const button = (action: string, label: Markup | string, look = "") =>
    html`<button type="button" id="${`${id}-${action}`}" class="${`button ${look}`.trim()}" data-research="${action}"
      ${attributes({ disabled: isRunning })}>${label}</button>`;
  return html`<details class="card research" ${attributes({ "aria-busy": isRunning ? "true" : null })}>
    ${parts.head(address, isRunning ? "Researching…" : review ? `${review.facts.length} suggested` : "")}
    <div class="research-tools">
      ${button("find", parts.find, address ? "quiet" : "")}
      ${kind.button && button("research", kind.button.label, address ? "" : "quiet")}
    </div>
    <p class="status-line" id="${id}-status" role="status" data-state="${status.state}">${status.text}</p>
    ${
      sources &&
      html`<div id="${id}-source-panel">
        <ul class="research-sources" id="${id}-sources">
          ${sources.length > 0 ? sources.map((each) => sourceMarkup(kind, each)) : html`<li>${texts.noSources}</li>`}
        </ul>
      </div>`
    }
    ${review && reviewMarkup(kind, review, address, isRunning)}
    ${
      parts.sample &&
      html`<button type="button" class="research-sample" id="${id}-demo" data-research="sample"
        ${attributes({ disabled: isRunning })}>${parts.sample}</button>`
    }
    ${parts.foot}
  </details>`;
};

const sourceMarkup = ({ parts, texts }: ResearchKind, source: Source): Markup =>
  html`<li data-key="${source.address}">
    <div>
      <strong><bdi>${source.title}</bdi></strong>
      <small>${hostOf(source.address)}</small>
      ${parts.aboutSource?.(source)}
    </div>
    <button type="button" class="button quiet" data-research="use" data-address="${source.address}">
      ${texts.use(source)}
    </button>
  </li>`;

/**
 * With ticksMany, the button to apply is disabled while nothing is ticked. Other panels leave it
 * enabled, and pressing it then brings the message that nothing is ticked.
 */
function reviewMarkup(kind: ResearchKind, review: Review, address: string, isRunning: boolean): Markup {
  const { id, parts, texts } = kind;
  const { facts, ticked, mayReplace, isSample } = review;
  // The heading that was drawn last. A heading appears when it differs from this one, so facts
  // have to arrive sorted by group: A, A, B gives two headings, but A, B, A gives three. Without
  // groupOf the heading stays equal to this start value and none is drawn.
  let group = "";
  return html`<section class="research-review" id="${id}-preview-panel" aria-labelledby="${id}-review">
    <header>
      <h3 id="${id}-review">Review Suggestions</h3>
      ${" "}
      <span id="${id}-count">${texts.counted(ticked.size, facts.length)}</span>
    </header>
    ${parts.note && html`<p class="step-hint" id="${id}-source-note">${parts.note(isSample, address)}</p>`}
    <label class="research-permission">
      <input type="checkbox" id="${id}-replace" ${attributes({ checked: mayReplace })}>Permit individual replacements of
      existing values
    </label>
    ${
      parts.ticksMany &&
      html`<div class="research-tools">
        <button type="button" class="button quiet" id="${id}-select-empty" data-research="select-empty">
          Select empty fields
        </button>
        <button type="button" class="button quiet" id="${id}-select-none" data-research="select-none">
          Select none
        </button>
      </div>`
    }
    <ul class="research-facts" id="${id}-fields">
      ${facts.map((each) => {
        const heading = parts.groupOf?.(each.fact) ?? "";
        const isNew = heading !== group;
        group = heading;
        return html`
          ${isNew && html`<li class="step-eyebrow" data-key="${heading}">${heading}</li>`}
          ${factMarkup(kind, review, each)}
        `;
      })}
    </ul>
    <div class="research-decide">
      <button type="button" class="button quiet" id="${id}-discard" data-research="discard">Discard</button>
      <button type="button" class="button" id="${id}-apply" data-research="apply"
        ${attributes({ disabled: isRunning || (parts.ticksMany && ticked.size === 0) })}>Apply Selected</button>
    </div>
  </section>`;
}

function factMarkup(kind: ResearchKind, { seen, ticked, mayReplace, isSample }: Review, found: Fact): Markup {
  const { limits, texts, labelOf } = kind;
  const { fact, value, sources } = found;
  // What the character has for this fact already. If there is something, the checkbox is locked
  // until the member permits replacements.
  const written = seen.get(fact);
  const isLocked = Boolean(written) && !mayReplace;
  // Facts of a sample come without sources, so that isn't held against them.
  const isUnsourced = !isSample && sources.length === 0;
  // One flag at most, and the first that fits wins. A private fact without a source is marked as
  // private here, and the sentence below it still says that it has no source.
  const flag = written
    ? texts.flags.written
    : isPrivate(fact, "unticked")
      ? texts.flags.private
      : isUnsourced && texts.flags.unsourced;
  return html`<li data-key="${fact}" ${attributes({ "data-locked": isLocked })}>
    <label><input type="checkbox" data-fact="${fact}" ${attributes({ checked: ticked.has(fact), disabled: isLocked })}>
      <span><strong>${labelOf(fact)}</strong>${flag && html` <span class="step-tag">${flag}</span>`}
        <span class="research-value">${cut(textOfFact(value), limits.valueLength)}</span>
        ${written && html`<small>Current: ${cut(written, limits.currentLength)}</small>`}</span></label>
    <p>${
      isSample
        ? texts.isSample
        : isUnsourced
          ? texts.unsourced
          : html`Sources: ${sources
              .slice(0, limits.links)
              .map((each) => html` <a href="${each}" target="_blank" rel="noopener noreferrer">${hostOf(each)}</a>`)}`
    }</p></li>`;
}

/**
 * The ellipsis comes on top of the limit: with 5, "Lanterns" becomes "Lante…", and a text of
 * exactly 5 characters stays whole.
 */
const cut = (text: string, most: number): string => (text.length > most ? `${text.slice(0, most)}…` : text);

export const hostOf = (address: string): string => new URL(address).hostname;
