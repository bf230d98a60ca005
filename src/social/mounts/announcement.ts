/*
 * Shows the first announcement the service returns and gives back a function that empties the
 * root. Both buttons run their work through `runPanelAction`, which receives the pressed button
 * and the status line inside the card.
 */
import { closeMark } from "../../kit/control-art";
import { draw, html } from "../../kit/html";
import { runPanelAction, type SocialMountOptions, type Unmount } from "./panel";

/** The newest announcement to all members, right below the page's header. */
export async function mountHomeAnnouncement({ root, api, onNavigate }: SocialMountOptions): Promise<Unmount> {
  const unmount = () => root.replaceChildren();
  // Clears the root before the request, so an earlier announcement doesn't linger while waiting,
  // or when the answer is empty or fails.
  unmount();
  // The member didn't ask for this, so a failure isn't reported.
  const [announcement] = await api.homeAnnouncements().catch(() => []);
  if (!announcement) return unmount;
  const { title, body, badge, tone, cta_label: label, cta_path: path, dismissible } = announcement;
  draw(
    root,
    html`<aside class="card social-announcement" data-tone="${tone ?? "info"}">
      <div>
        ${badge && html`<span class="chip">${badge}</span>`}
        <strong>${title}</strong>
        <p>${body}</p>
        <p class="status-line" role="status"></p>
      </div>
      ${label && path && html`<button type="button" class="button" data-way>${label}</button>`}
      ${
        dismissible &&
        html`<button type="button" class="icon-button social-icon-button" data-dismiss
          aria-label="Dismiss announcement">${closeMark()}</button>`
      }
    </aside>`,
  );
  // Gives null for a button that wasn't drawn: the link button needs both a label and a path, the
  // other a dismissible announcement. `onPress` then attaches nothing.
  const part = <Kind extends HTMLElement>(selector: string) => root.querySelector<Kind>(selector);
  const status = part(".status-line");
  const onPress = (control: HTMLButtonElement | null, work: () => Promise<void>) =>
    control?.addEventListener("click", () => runPanelAction(control, status, work));
  onPress(part("[data-way]"), async () => onNavigate?.(path ?? ""));
  onPress(part("[data-dismiss]"), async () => {
    // The card goes only after the service has accepted the dismissal. If the call fails,
    // `unmount` isn't reached and the announcement stays.
    await api.dismissAnnouncement(announcement);
    unmount();
  });
  return unmount;
}
