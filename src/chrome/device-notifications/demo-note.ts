import { html } from "../../kit/html";

export const NOT_KEPT = "Could not save on this device.";

export const demoNote = html`<p class="notification-note">Demo notifications. Read status and preferences are saved on this device; real delivery is not connected.</p>`;
