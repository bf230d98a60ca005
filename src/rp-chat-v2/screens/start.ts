import { assetAddress } from "../../kit/address";
import { html, type Markup } from "../../kit/html";
import { btn, note } from "../ui-components";
import { withIcon } from "./pieces";

export const startScreen = (): Markup =>
  html`<section class="art-card start-hero"><img src="${assetAddress("glasshouse.svg")}" alt="The conservatory at dusk"><div class="art-words"><span class="eyebrow">EXISTING SCENARIO</span><h2>The Glasshouse Accord</h2><p>A letter. A quiet sanctuary.<br>A story waiting for your first words.</p>${btn("start-date", withIcon("play", "Play"), "primary")}</div></section>${note(
    "This is only the RP start entry point, not a redesigned Library or scenario creator. Existing stories reopen directly.",
  )}`;
