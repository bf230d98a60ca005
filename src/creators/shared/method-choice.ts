/*
 * Shows a screen with two ways to create something and a way back, and tells its host which was
 * pressed. The host mounts it with callbacks and, if it likes, its own wording; the titles and
 * labels of the two options stay the same for every host. A press travels as a word in the
 * button's `data-spcs-action` attribute, which the drawing code turns into a callback. Nothing is
 * stored here, and going to the next page is left to the host.
 */
import { icon } from "../../chrome/icons/registry";
import { draw, html, type Markup } from "../../kit/html";
import { publish } from "../../kit/publish";
import { onAction } from "./controls";
import type { Method } from "./methods";
import { type Mountable, mountable } from "./mounted-step";
import "./method-choice.css";

/** The choice between the two ways to create. Without `texts`, it is about a persona. */
interface SelectionOptions {
  onSelect?: (mode: Method) => void;
  onBack?: () => void;
  texts?: ChoiceTexts;
}

/**
 * `simple` and `advanced` have to be spelled like the values of `Method`, since `optionButton`
 * looks the description up by mode.
 */
export interface ChoiceTexts {
  heading: string;
  lead: string;
  simple: string;
  advanced: string;
  tip: string;
  back: string;
}

declare global {
  interface Window {
    RerozoraPersonaSelection?: Mountable<SelectionOptions, object>;
  }
}

/**
 * Has to run after this module has been evaluated, because `mount` is a constant defined further
 * down.
 */
export function personaSelection(): void {
  publish("RerozoraPersonaSelection", { mount });
}

/**
 * With `emptiesRoot` false, `destroy` ends the signal but leaves the markup and the root class
 * until the host replaces them.
 */
const mount = mountable<SelectionOptions, object>({
  rootClass: "spcs-root",
  refusal: "Persona screen mount target must be an element.",
  emptiesRoot: false,
  draw(root, { onSelect, onBack, texts = PERSONA }, signal) {
    draw(root, screen(texts));
    onAction(root, signal, "data-spcs-action", (action) => {
      if (action === "back") onBack?.();
      // Pressing the second option gives "advanced", so `onSelect("advanced")` is called. A third
      // mode in `OPTIONS` would do nothing until it is let through here.
      if (action === "simple" || action === "advanced") onSelect?.(action);
    });
    // There is nothing to control, but `mountable` adds `destroy` to this object.
    return {};
  },
});

interface Option {
  mode: Method;
  /**
   * Becomes the button's `aria-label`, which replaces its content for screen readers, so it has to
   * mention the badge and subtitle itself.
   */
  label: string;
  badge?: string;
  title: string;
  subtitle: string;
}

const PERSONA: ChoiceTexts = {
  heading: "Create Persona",
  lead: "Choose how you want to create your persona.",
  simple: "Create a complete persona with the essential details. Perfect if you want to get started quickly.",
  advanced: "Use our full set of options for deeper customization.",
  tip: "You can always edit your persona later and switch between simple and advanced settings.",
  back: "Back to Personas",
};

const OPTIONS: readonly Option[] = [
  {
    mode: "simple",
    label: "Simple Creation, recommended. Quick and easy.",
    badge: "Recommended",
    title: "Simple Creation",
    subtitle: "Quick and easy",
  },
  {
    mode: "advanced",
    label: "Advanced Creation. More control and deeper customization.",
    title: "Advanced Creation",
    subtitle: "More control",
  },
];

/**
 * `mode` is used as class suffix, action, icon name and key of the description, so renaming one
 * affects all four.
 */
const optionButton = ({ mode, label, badge, title, subtitle }: Option, texts: ChoiceTexts): Markup => html`
  <button type="button" class="spcs-option spcs-option--${mode} on-picture" data-spcs-action="${mode}"
      aria-label="${label}">
    <span class="spcs-art" aria-hidden="true"></span>
    <span class="spcs-art-overlay" aria-hidden="true"></span>
    <span class="spcs-option-content">
      ${badge && html`<span class="spcs-badge">${badge}</span>`}
      <span class="spcs-content-icon">${icon(mode)}</span>
      <span class="spcs-option-title">${title}</span>
      <span class="spcs-option-subtitle">${subtitle}</span>
      <span class="spcs-option-description">${texts[mode]}</span>
    </span>
    <span class="spcs-go" aria-hidden="true">${icon("forward")}</span>
  </button>
`;

const screen = (texts: ChoiceTexts): Markup => html`
  <section class="spcs-screen" aria-labelledby="spcs-screen-heading">
    <header class="spcs-intro">
      <button type="button" data-control="back" class="spcs-back" data-spcs-action="back" aria-label="${texts.back}">
        ‹
      </button>
      <h1 class="spcs-heading" id="spcs-screen-heading">${texts.heading}</h1>
      <p class="spcs-lead">${texts.lead}</p>
    </header>
    <div class="spcs-options" role="group" aria-label="Choose creation method">
      ${OPTIONS.map((option) => optionButton(option, texts))}
    </div>
    <aside class="spcs-tip">
      <span class="spcs-tip-icon" aria-hidden="true">${icon("quick_tip")}</span>
      <p>${texts.tip}</p>
    </aside>
  </section>
`;
