import { icon } from "../../chrome/icons/registry";
import { draw, html, type Markup } from "../../kit/html";
import { publish } from "../../kit/publish";
import { onAction } from "./controls";
import { type Mountable, mountable } from "./mounted-step";
import "./method-choice.css";

/** The choice between the two ways to create. The character and scenario creators put their own words into it. */
interface SelectionOptions {
  onSelect?: (mode: "simple" | "advanced") => void;
  onBack?: () => void;
}

declare global {
  interface Window {
    RerozoraPersonaSelection?: Mountable<SelectionOptions, object>;
  }
}

export function personaSelection(): void {
  publish("RerozoraPersonaSelection", { mount });
}

const mount = mountable<SelectionOptions, object>({
  rootClass: "spcs-root",
  refusal: "Persona screen mount target must be an element.",
  emptiesRoot: false,
  draw(root, { onSelect, onBack }, life) {
    draw(root, screen());
    onAction(root, life, "data-spcs-action", (action) => {
      if (action === "back") onBack?.();
      if (action === "simple" || action === "advanced") onSelect?.(action);
    });
    return {};
  },
});

interface Option {
  mode: "simple" | "advanced";
  label: string;
  badge?: string;
  title: string;
  subtitle: string;
  description: string;
}

const OPTIONS: readonly Option[] = [
  {
    mode: "simple",
    label: "Simple Creation, recommended. Quick and easy.",
    badge: "Recommended",
    title: "Simple Creation",
    subtitle: "Quick and easy",
    description: "Create a complete persona with the essential details. Perfect if you want to get started quickly.",
  },
  {
    mode: "advanced",
    label: "Advanced Creation. More control and deeper customization.",
    title: "Advanced Creation",
    subtitle: "More control",
    description: "Use our full set of options for deeper customization, just like the current creator.",
  },
];

const optionButton = ({ mode, label, badge, title, subtitle, description }: Option): Markup => html`
  <button type="button" class="spcs-option spcs-option--${mode} on-picture" data-spcs-action="${mode}" aria-label="${label}">
    <span class="spcs-art" aria-hidden="true"></span><span class="spcs-art-overlay" aria-hidden="true"></span>
    <span class="spcs-option-content">
      ${badge && html`<span class="spcs-badge">${badge}</span>`}
      <span class="spcs-content-icon">${icon(mode)}</span>
      <span class="spcs-option-title">${title}</span>
      <span class="spcs-option-subtitle">${subtitle}</span>
      <span class="spcs-option-description">${description}</span>
    </span>
    <span class="spcs-go" aria-hidden="true">${icon("forward")}</span>
  </button>`;

const screen = (): Markup => html`
  <section class="spcs-screen" aria-labelledby="spcs-screen-heading">
    <header class="spcs-intro">
      <button type="button" data-control="back" class="spcs-back" data-spcs-action="back" aria-label="Back to Personas">‹</button>
      <h1 class="spcs-heading" id="spcs-screen-heading">Create Persona</h1>
      <p class="spcs-lead">Choose how you want to create<br class="spcs-wide-only"> your persona.</p>
    </header>
    <div class="spcs-options" role="group" aria-label="Choose creation method">${OPTIONS.map(optionButton)}</div>
    <aside class="spcs-tip"><span class="spcs-tip-icon" aria-hidden="true">${icon("quick_tip")}</span>
      <p>You can always edit your persona later and switch between simple and advanced settings.</p></aside>
  </section>`;
