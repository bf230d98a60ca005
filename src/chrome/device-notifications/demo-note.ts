/*
 * Holds the fixed texts about keeping notification choices on this device.
 */
import { html } from "../../kit/html";

export const NOT_KEPT = "Could not save on this device.";

export const demoNote = html`<p class="notification-note">Your choices are kept on this device. They don’t change yet what reaches you.</p>`;
