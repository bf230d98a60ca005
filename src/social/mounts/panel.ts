import "../kit/controls.css";
import "./mounts.css";
import { whileBusy } from "../../kit/busy";
import { elementOf, html } from "../../kit/html";
import { friendly, normalizeError, SocialError } from "../contracts";
import type { RerozoraSocialApi } from "../transport/social-api";

/**
 * Small panels for pages outside the hub. Each draws into `root`, uses only the given `api`, and tells its host where
 * the member wants to go. The returned function empties `root` again.
 */
export interface SocialMountOptions {
  root: HTMLElement;
  api: RerozoraSocialApi;
  /** A member's id or handle. */
  onUser?(idOrHandle: string): void;
  onContent?(id: string, itemType: string): void;
  onComment?(id: string): void;
  onNavigate?(path: string): void;
}

export type Unmount = () => void;

export function panel(root: HTMLElement, heading: string): { section: HTMLElement; unmount: Unmount } {
  const section = elementOf(html`<section class="social-panel"><h2>${heading}</h2></section>`);
  root.replaceChildren(section);
  return { section, unmount: () => root.replaceChildren() };
}

/** The hub's text for the same failure. */
export const failureText = (failure: unknown): string => friendly(normalizeError(failure));

/**
 * Runs the work that a button starts. The panel's status line shows a failure, and does so at once if there is no
 * connection.
 */
export const runPanelAction = (control: HTMLButtonElement, status: HTMLElement | null, work: () => Promise<unknown>) =>
  whileBusy({ controls: [control], status, failed: failureText }, async () => {
    if (!navigator.onLine) throw new SocialError("OFFLINE");
    await work();
  });
