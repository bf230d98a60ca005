/*
 * Gives founders a screen for trying out failures and delays of the offline model, and another
 * with the design references. The chosen fault and delay are put directly on the model, and the
 * form reads them back from there when the screen is drawn. The first screen links to the second,
 * and both are exported as tools with their own routes.
 */
import "./preview-tools.css";
import { btn, link, note } from "../../chat-ui/ui-components";
import { assetAddress } from "../../kit/address";
import { html, type Markup } from "../../kit/html";
import { recordOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";
import { type FormRows, fields, toolForm } from "../app/form-fields";
import { beginSlowAction } from "../app/slow-action";
import type { Action, Tool } from "../app/tool";

/** Screens that only founders can open. */

const FAULTS: FormRows = [
  { name: "fault", label: "Next generated reply", as: ["none", "error", "timeout", "malformed", "save"] },
  { name: "delay", label: "Mock reply delay (milliseconds)", as: ["100", "700", "2000"] },
];

/**
 * `recordOf(model)` lets the form look up `fault` and `delay` by field name, so the names in
 * `FAULTS` have to match the properties that the `lab` handler assigns.
 */
const previewToolsScreen = ({ model }: RpChatApp): Markup =>
  html`
    <section class="card">
      <span class="eyebrow">LOCAL PREVIEW · NOT PRODUCT UI</span>
      <h2>Try the difficult moments.</h2>
      <p>All stories and services here are synthetic. Choose a fault, then return to chat and Regenerate.</p>
    </section>
    ${toolForm("lab", fields(FAULTS, recordOf(model)))}
    ${btn("retry-derivation", "Retry pending continuity")}
    <div class="nav-list">
      ${link("references", "Approved visual references", "image")}
      ${link("management", "Local story management", "folder")}
    </div>
  `;

/**
 * The caption is visible text, while the alternative stands in for the picture. Lazy loading lets
 * the browser wait with large pictures until they are near the visible part.
 */
const figure = (file: string, alternative: string, caption: string): Markup =>
  html`<figure class="reference-figure">
    <img src="${assetAddress(file)}" alt="${alternative}" loading="lazy">
    <figcaption>${caption}</figcaption>
  </figure>`;

const referencesScreen = (): Markup =>
  html`
    ${figure(
      "moonlit-castle.png",
      "Approved main RP chat mockup",
      "Approved main aesthetic. Date/POV toolbar shortcuts are superseded.",
    )}
    ${figure(
      "reference-clean-portraits.png",
      "In-bubble action reference",
      "In-bubble action placement. Written rules define variant arrows and canon timing.",
    )}
    ${note(
      "All other screen layouts in this preview are proposed interpretations for your review, not previously approved mockups.",
    )}
  `;

const retryDerivation: Action = async (app) => {
  // Begun before the refresh is awaited. If the refresh fails, `finish` isn't reached and no
  // success is announced.
  const started = beginSlowAction(app);
  await app.model.refresh();
  started.finish("Saved continuity status refreshed.");
};

export const previewTools: Tool = {
  route: "lab",
  title: "Preview tools",
  screen: previewToolsScreen,
  actions: { "retry-derivation": retryDerivation },
  // Only the offline model uses these two values.
  forms: {
    lab({ model }, { fault, delay }) {
      // The form gives texts, so "700" becomes the number 700. Only the properties in memory
      // change, as nothing is saved here.
      Object.assign(model, { fault, delay: Number(delay) });
    },
  },
};

export const references: Tool = {
  route: "references",
  title: "Design references",
  subtitle: "Explore the available reference screens.",
  screen: referencesScreen,
};
