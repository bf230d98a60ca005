/*
 * Offers the model tool of an offline chat, with one of two screens. A member who may choose
 * models gets the live catalog in a slot, and others get a card with the single prewritten model,
 * whose form is saved by writeSettings.
 */
import { pill } from "../../../chat-ui/ui-components";
import { html } from "../../../kit/html";
import { toolForm } from "../../app/form-fields";
import { moduleSlot } from "../../app/modules";
import type { Tool } from "../../app/tool";
import { choiceCard } from "../../tools/choice-card";
import { models } from "../../tools/models";
import { writeSettings } from "../../tools/settings";
import { mayChooseModels, setupRerozoraModels } from "./model-catalog";

/** Shows the prewritten replies as the only model. */
const mockCatalogue = html`
  <section class="card">
    <span class="eyebrow">MOCK CATALOG</span>
    <h2>Local fixture model</h2>
    ${pill("Available offline")}
  </section>
  ${toolForm(
    "models",
    html`<div class="choice-cards">
      ${choiceCard(
        "model",
        "fixture-default",
        true,
        "Preview default",
        "Uses synthetic, prewritten replies. Not an available production provider.",
      )}
    </div>`,
  )}
`;

export const offlineModels: Tool = {
  ...models,
  // Access is checked at each drawing, so the screen can switch when access is granted or ends.
  screen: () => (mayChooseModels() ? moduleSlot("model-catalog") : mockCatalogue),
  modules: { "model-catalog": setupRerozoraModels },
  forms: { models: writeSettings },
};
