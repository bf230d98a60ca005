import { elementOf, html } from "../../kit/html";
import type { RerozoraMessagingApi } from "../../social/transport/messaging-api";
import type { PictureSubject, RpUiAdapter } from "../adapter";

export type Screen = (stage: Stage) => Promise<void>;

/** What a screen can use while it is shown. */
export interface Stage {
  api: RerozoraMessagingApi;
  ui: RpUiAdapter;
  me: string;
  place: HTMLElement;
  /** False once another screen has been opened. Check it after every `await`. */
  isShown(): boolean;
  /** Runs when the screen is left. */
  onLeave(end: () => void): void;
  /** Runs work, and reports a failure to the host. */
  act(work: () => unknown): void;
  open(screen: Screen): void;
  onProfile(memberId: string): void;
}

type Content = Node | string | false | null | undefined;

export function box(className: string, ...content: Content[]): HTMLElement {
  const made = elementOf(html`<div class="${className}"></div>`);
  made.append(...content.filter((each) => each !== false && each !== null && each !== undefined));
  return made;
}

export const heading = (text: string): HTMLElement => elementOf(html`<h2>${text}</h2>`);
export const line = (text: string): HTMLElement => elementOf(html`<p>${text}</p>`);

/** A button whose action runs only once at a time. Presses in the meantime are ignored. */
export function control({ ui, act }: Stage, label: string, action: () => unknown, role = "secondary"): HTMLElement {
  const made = elementOf(html`<button type="button">${label}</button>`);
  ui.styleControl(made, role);
  made.addEventListener("click", () => {
    if (made.ariaBusy) return;
    made.ariaBusy = "true";
    act(async () => {
      try {
        await action();
      } finally {
        made.ariaBusy = null;
      }
    });
  });
  return made;
}

export function iconControl(stage: Stage, key: string, label: string, action: () => unknown): HTMLElement {
  const picture: unknown = stage.ui.icon(key);
  if (!(picture instanceof Node)) throw new Error(`Host RP icon '${key}' must return a Node (not a replacement icon)`);
  const made = control(stage, "", action, "icon");
  made.ariaLabel = label;
  made.title = label;
  made.append(picture);
  return made;
}

export function textField({ ui }: Stage, label: string, value = ""): HTMLInputElement {
  const field = elementOf<HTMLInputElement>(
    html`<input type="text" autocomplete="off" placeholder="${label}" aria-label="${label}" value="${value}">`,
  );
  ui.styleInput(field, "social");
  return field;
}

export function avatar({ ui, onLeave }: Stage, user: PictureSubject): HTMLElement {
  const place = box("member-face");
  onLeave(ui.mountRpAvatar({ root: place, user }));
  return place;
}

/** The bar at the top of a screen: Back, a picture, the title and further controls. */
export const topBar = (
  stage: Stage,
  title: string,
  { back, about, more = [] }: { back?: Screen; about?: HTMLElement; more?: HTMLElement[] } = {},
): HTMLElement =>
  box("member-bar", back && iconControl(stage, "back", "Back", () => stage.open(back)), about, heading(title), ...more);
