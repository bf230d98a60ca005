/*
 * Draws the read-only panel about the engine from a status that may be incomplete. Figures come
 * first, then a fixed explanation of recall, then the memories chosen for the scene. Wording and
 * the treatment of unknown figures depend on whether the screen is drawn in a story or on a page
 * of its own. Values of uncertain type are turned into text only where they are drawn.
 */
import { icon } from "../../../chat-ui/ui-components";
import { html, type Markup } from "../../../kit/html";
import { looseTextOf, recordsOf } from "../../../kit/read";
import { isDrawnInStory, storyOrStandalone } from "../frame/story-or-standalone";

/** What the host knows about the engine behind the memories. */
export interface MemoryEngineStatus {
  /**
   * May be of any type; it is shown as text. If it is null or undefined, a standalone page says
   * "Unavailable".
   */
  lastProcessedTurn?: unknown;
  /**
   * Zero is a real count and is shown. Only null or undefined makes the panel count the memories
   * of the screen instead.
   */
  storedMemoryCount?: number | null;
  /**
   * An empty text counts as unknown, like a missing one.
   */
  summaryStatus?: string;
  /** The memories that were chosen for the current scene, and why. */
  retrievalPreview?: unknown;
}

/** The panel about the engine. There is nothing to press in it. */
export const enginePanel = (status: MemoryEngineStatus, memoryCount: number, isPreview: boolean): Markup => html`
  <div class="tile smm-lead">
    ${icon("memory_engine", true)}
    <div>
      <h3>VESK Context Memory</h3>
      <p>
        The background system that helps models remember established conversations without repeatedly reading the full
        RP.
      </p>
    </div>
    <span class="pill">${isPreview ? "Offline example" : "Read-only view"}</span>
  </div>
  <dl class="smm-figures">
    ${figure(status.storedMemoryCount ?? memoryCount, "Stored story memories")}
    ${isShown(status.lastProcessedTurn) && figure(status.lastProcessedTurn ?? "Unavailable", "Last processed turn")}
    ${isShown(status.summaryStatus) && figure(status.summaryStatus || "Not connected", "Summary status")}
  </dl>
  <h3>How recall works</h3>
  <ol class="smm-steps">
    ${steps().map(([heading, text]) => html`<li><strong>${heading}</strong><span>${text}</span></li>`)}
  </ol>
  <h3>Retrieval inspection</h3>
  ${retrievalList(status.retrievalPreview)}
  <p class="muted">Private prompts, provider credentials, and raw hidden model context are never displayed here.</p>
  <p class="note">
    ${icon("info")}
    <span>
      ${storyOrStandalone(
        "There’s nothing to do here: your story remembers automatically while you play.",
        "This is a read-only inspection panel. Memory updates happen silently; no global rebuild, no approval queue, and no interruption to RP.",
      )}
    </span>
  </p>
`;

/** In a story, the panel leaves out what is unknown. On a page of its own, it says what isn't connected. */
const isShown = (value: unknown): boolean => Boolean(value) || !isDrawnInStory();

/**
 * The caption stands before the value in the markup, since a dt has to precede its dd.
 */
const figure = (value: unknown, caption: string): Markup =>
  html`<div class="tile"><dt>${caption}</dt><dd>${String(value)}</dd></div>`;

/**
 * A function rather than a constant, so the choice between story and standalone wording is made at
 * each drawing and not once when the module loads.
 */
const steps = () => [
  ["Canonical history", "The selected AI reply becomes accepted history when the user continues."],
  ["Summaries & memories", "VESK updates factual memory and contextual summaries asynchronously."],
  ["Relevant retrieval", "Only useful memories are selected for the current scene."],
  [
    "Model context",
    storyOrStandalone(
      "VESK decides what actually enters the model's prompt; storage does not guarantee inclusion.",
      "The host decides what actually enters the model's prompt; storage does not guarantee inclusion.",
    ),
  ],
];

/**
 * Accepts any value and reads the records in it. Without records, the panel says that nothing is
 * known about the retrieval instead of showing an empty list.
 */
function retrievalList(preview: unknown): Markup {
  const chosen = recordsOf(preview);
  if (chosen.length === 0) {
    return html`<p>
      ${storyOrStandalone(
        "You can’t yet see which memories the last reply used.",
        "No retrieval snapshot available. This page does not claim that stored memories were sent to the model.",
      )}
    </p>`;
  }
  // Entries without a status or reason get general words, so no entry ends in a bare separator.
  // For example, an entry with only a title reads "Stored · Contextual relevance" below it.
  return html`<ul class="smm-retrieved">
    ${chosen.map(
      ({ title, status, reason }) =>
        html`<li>
          <strong>${looseTextOf(title)}</strong>
          <span>${looseTextOf(status) || "Stored"} · ${looseTextOf(reason) || "Contextual relevance"}</span>
        </li>`,
    )}
  </ul>`;
}
