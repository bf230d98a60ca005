/*
 * Builds the banner that the hub places above its tabs while the data layer is in preview mode.
 * The hub calls `draw` at each render, and it reads the published preview objects afresh, so no
 * choice is stored here. A press hands the button's `data-value` to those objects, and the pressed
 * states follow at the next draw.
 */
import { elementOf, html, type Markup } from "../../kit/html";
import { findPublished } from "../../kit/publish";
import { redraw } from "../../kit/redraw";
import { onPress, type PressActions } from "../kit/press";
import { toast } from "../kit/toast";

const BUILDS = { direct: "Direct", play: "Play", web: "Web" };

/** Says that the preview's members are fictional, and lets the viewer switch between them. Hidden without a preview. */
export function previewBanner(render: () => unknown) {
  const element = elementOf(html`<section class="card social-preview" hidden></section>`);
  // Bound once, to the section itself, which stays in place while `draw` replaces what is inside.
  onPress(element, previewActions(render));
  return {
    element,
    draw() {
      const text = bannerNow();
      element.hidden = text === null;
      redraw(element, text ?? html``);
    },
  };
}

function bannerNow(): Markup | null {
  const preview = findPublished("RerozoraSocialPreview");
  // Null makes `draw` hide the section and empty it.
  if (findPublished("RerozoraSocialData")?.mode() !== "preview" || !preview?.accounts) return null;
  const current = preview.currentAccount?.()?.id;
  const build = findPublished("RerozoraSocialSafety")?.distribution();
  return html`
    <strong>Preview data</strong>
    <p>Fictional sample accounts — not real members. Backend integration pending.</p>
    <div role="group" aria-label="Preview account">
      ${preview.accounts().map(({ id, handle }) => toggle(`@${handle}`, "preview-account", id, id === current))}
    </div>
    <div role="group" aria-label="Build">
      ${Object.entries(BUILDS).map(([key, label]) => toggle(label, "preview-build", key, key === build))}
    </div>
  `;
}

const toggle = (label: string, action: string, value: string, pressed: boolean): Markup =>
  html`<button type="button" class="chip" data-action="${action}" data-value="${value}"
    aria-pressed="${String(pressed)}">${label}</button>`;

const previewActions = (render: () => unknown): PressActions => ({
  async "preview-account"({ dataset, textContent }) {
    // Nothing is drawn from here: the hub's `layerChanged` does that when the data layer reports a
    // change. A switch that rejects skips the toast.
    await findPublished("RerozoraSocialPreview")?.switchAccount?.(dataset.value ?? "");
    toast(`Switched preview account to ${textContent}.`);
  },
  "preview-build"({ dataset }) {
    findPublished("RerozoraSocialSafety")?.setPreviewDistribution(dataset.value ?? "");
    return render();
  },
});
