/*
 * Draws the Scene Flow screen from the preferences it is given and keeps no state. Each entry of
 * the card table becomes one card, with a list if it has choices and a slider if not. Fields carry
 * the name of their preference and buttons an action, which is how the mounting code knows what
 * was changed or pressed.
 */
import "./scene-flow.css";
import { icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { storyOrStandalone } from "../frame/story-or-standalone";
import { CARDS, type FlowCard, type SceneFlowPreferences, tempoOf } from "./preferences";
import { STANDALONE_TEXTS } from "./standalone";

interface FlowScreen {
  flow: SceneFlowPreferences;
  /** The position of the slider while the member is still moving it. */
  sliderValue: number | null;
  /**
   * Looked up by the field of a card. A card without a picture of its own shows its icon.
   */
  artwork: Readonly<Record<string, string>>;
  /** The navigation above the cards. */
  navigation?: Markup;
  isBusy: boolean;
  /** Whether there is a host that saves the preferences. */
  saves: boolean;
}

/**
 * Only own properties of the artwork count, so an inherited one is never taken for a picture. In
 * the status line a running save goes before the note that nothing is connected, and with a host
 * and no save running the last part stays empty.
 */
export const flowScreen = ({ flow, sliderValue, artwork, navigation, isBusy, saves }: FlowScreen): Markup => html`
  <header class="module-hero sf-hero">
    <span class="eyebrow">✧ STORY &amp; SCENE · RP CONTROL CENTRE</span>
    <h2>Scene Flow</h2>
    <p>
      Control how the story progresses during the RP.<br>VESK manages natural pacing, character initiative and scene
      transitions.
    </p>
  </header>
  <div id="scene-flow-main">
    ${navigation}
    <div class="sf-cards">
      ${CARDS.map((card) =>
        flowCard(card, flow, sliderValue, Object.hasOwn(artwork, card.field) ? artwork[card.field] : ""),
      )}
    </div>
  </div>
  <section class="tile sf-boundaries">
    <span class="sf-emblem">${icon("narrative_boundaries")}</span>
    <div>
      <h3>Narrative Boundaries</h3>
      <p>
        The AI never controls your Persona, dialogue, thoughts or actions. VESK controls NPCs, the environment and
        natural story progression, respecting established evidence.
      </p>
      <small>Permanent rule · Not configurable</small>
    </div>
    <button type="button" class="btn" data-act="rules">${icon("view_rules")}View rules</button>
  </section>
  <p class="sf-status muted" role="status">
    ${icon("check")}
    <span>
      ${
        saves
          ? storyOrStandalone("Your choices are saved for this RP.", "Preferences save locally for this RP.")
          : STANDALONE_TEXTS.notKept
      }
    </span>
    <span>${isBusy ? "Saving…" : !saves && STANDALONE_TEXTS.notAnswering}</span>
  </p>
`;

/**
 * The word under the slider uses the position during a movement, while the value attribute keeps
 * the chosen pacing. With a pacing of 50 and the slider at 70 it already reads "Faster", though
 * nothing has been chosen yet. A position of 0 counts too, since only null means that nobody is
 * moving it. The slider offers steps of 5, but a stored pacing can be any whole number from 0 to
 * 100.
 */
const flowCard = (
  { field, title, hint, footnote, icon: drawing, choices }: FlowCard,
  flow: SceneFlowPreferences,
  sliderValue: number | null,
  picture = "",
): Markup => html`
  <article class="tile sf-card" data-card="${field}" data-key="${field}">
    <span class="${picture ? "sf-emblem sf-custom-emblem" : "sf-emblem"}">
      ${picture ? html`<img class="sf-custom-art" alt="" aria-hidden="true" src="${picture}">` : icon(drawing)}
    </span>
    <div><h3>${title}</h3><p>${hint}</p></div>
    ${
      choices
        ? html`<select name="${field}" aria-label="${title}">
          ${choices.map(
            ([value, label]) =>
              html`<option ${attributes({ value, selected: value === flow[field] })}>${label}</option>`,
          )}
        </select>`
        : html`<div class="sf-pace">
          <input type="range" name="pacing" min="0" max="100" step="5" aria-label="${title}" value="${flow.pacing}">
          <p><span>Slower</span><strong>${tempoOf(sliderValue ?? flow.pacing)}</strong><span>Faster</span></p>
        </div>`
    }
    <small>${footnote}</small>
  </article>
`;
