/*
 * Draws the entry point of one fixed scenario: a picture card with a Play button and a note below.
 * It takes no app and reads no state, so the words are the same for every story; Play sends the
 * "start-date" action.
 */
import { btn, note } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import { withIcon } from "./pieces";
import { artCard } from "./scene";

export const startScreen = (): Markup =>
  html`${artCard(
    "assets/glasshouse.svg",
    "The conservatory at dusk",
    html`<span class="eyebrow">EXISTING SCENARIO</span><h2>The Glasshouse Accord</h2><p>A letter. A quiet sanctuary.<br>A story waiting for your first words.</p>${btn("start-date", withIcon("play", "Play"), "primary")}`,
  )}${note(
    "This is only the RP start entry point, not a redesigned Library or scenario creator. Existing stories reopen directly.",
  )}`;
