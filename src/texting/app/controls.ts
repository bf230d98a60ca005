/*
 * Builds small pieces of markup for texting screens, along with helpers that match text and join
 * addresses. The controls carry no handlers of their own: `data-act` and `data-name` tell whoever
 * listens what was pressed. Their state comes in as arguments, so they have to be drawn again to
 * show a change.
 */
import { searchBox } from "../../chat-ui/search-box";
import { storyPicture } from "../../chat-ui/story-picture";
import { icon, lineDrawing } from "../../chat-ui/ui-components";
import { html, type Markup } from "../../kit/html";

export const PEN = lineDrawing(
  "m4.5 19.5 1-4.5L16 4.5a1.7 1.7 0 0 1 2.4 0l1.1 1.1a1.7 1.7 0 0 1 0 2.4L9 18.5zM14 6.5l3.5 3.5",
);
export const PAPER_PLANE = lineDrawing("M4 11.5 20.5 4l-5 16.5-4-7zM11.5 13.5l9-9.5", { class: "tx-plane" });

/** A round picture of somebody, or the default one. */
export function avatar(address: string | null | undefined, size = ""): Markup {
  // The result decides between picture and icon, not `address` itself.
  const picture = storyPicture(address);
  return html`<span class="avatar tx-face ${size}" aria-hidden="true">${
    picture
      ? html`<img src="${picture}" alt="" loading="lazy" decoding="async">`
      : icon("default_avatar", size === "large")
  }</span>`;
}

/**
 * The value becomes `data-name`, `data-key` and part of the test id, so two choices in one row
 * need different values.
 */
type Choice = readonly [value: string, label: string];

/** A row of choices, one of them active. */
export const tabs = (act: string, testId: string, choices: readonly Choice[], chosen: string): Markup =>
  html`<div class="tx-tabs" role="group">
    ${choices.map(
      ([value, label]) =>
        html`<button type="button" class="btn" data-act="${act}" data-name="${value}" data-key="${value}"
          data-testid="${testId}-${value}" aria-pressed="${String(value === chosen)}">${label}</button>`,
    )}
  </div>`;

export const search = (label: string, placeholder: string, testId: string, value: string): Markup =>
  searchBox({
    value,
    placeholder,
    label,
    control: { name: "query", "data-testid": testId },
    className: "tx-search",
  });

/** A row with a switch. */
export const switchRow = (name: string, label: string, isOn: boolean, testId: string): Markup =>
  html`<button type="button" class="tile tx-row" role="switch" data-act="switch" data-name="${name}" data-key="${name}"
      data-testid="${testId}" aria-checked="${String(isOn)}">
    <span>${label}</span>
    <span class="muted" aria-hidden="true">${isOn ? "On" : "Off"}</span>
    <i class="switch" aria-hidden="true"></i>
  </button>`;

/**
 * Ignores case. An empty query matches every text.
 */
export const includes = (text: string, query: string): boolean => text.toLowerCase().includes(query.toLowerCase());

/**
 * Each part is encoded, so a slash within an id can't split it: `idPath("t", "a/b")` gives
 * `/t/a%2Fb`.
 */
export const idPath = (...parts: string[]): string => `/${parts.map(encodeURIComponent).join("/")}`;
