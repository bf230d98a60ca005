import "../kit/controls.css";
import "./mounts.css";
import { whileBusy } from "../../kit/busy";
import { elementOf, html } from "../../kit/html";
import { friendly, normalizeError, SocialError } from "../contracts";
import type { RerozoraSocialApi } from "../transport/social-api";

/**
 * Small panels for pages outside the hub. Each draws into the element it is given, asks nothing but the transport it is
 * given, and tells its host where the member wants to go. What it answers with empties the element again.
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

/** In the words that the hub has for the same. */
export const failureText = (failure: unknown): string => friendly(normalizeError(failure));

/** Work that a button starts: the panel's status line says how it failed, and without a connection at once. */
export const pressed = (control: HTMLButtonElement, status: HTMLElement | null, work: () => Promise<unknown>) =>
  whileBusy({ controls: [control], status, failed: failureText }, async () => {
    if (!navigator.onLine) throw new SocialError("OFFLINE");
    await work();
  });
