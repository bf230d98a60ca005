/*
 * Builds the section that tells a member how push notifications stand on this device and offers
 * the next step. Each status is turned into a message with optional buttons, and the whole section
 * is redrawn from it. The keys of the press handlers are the action names given to those buttons,
 * so both must change together. Handlers only call the published push object and show a toast; new
 * text arrives through the listener. The returned `stop` belongs to that listener.
 */
import { elementOf, html, type Markup } from "../../kit/html";
import { findPublished } from "../../kit/publish";
import { redraw } from "../../kit/redraw";
import { button } from "../kit/controls";
import { onPress } from "../kit/press";
import { confirm } from "../kit/sheet";
import { toast } from "../kit/toast";
import type { PushStatus } from "../push";

const turnOff = button("Turn off on this device", { action: "disable" });

/** Explains the state of push notifications on this device, with the controls for the next step. */
function messageFor({ permission, registration, enabledByUser, error }: PushStatus): [string, (Markup | false)?] {
  if (permission === "unsupported") {
    return ["Push isn’t available in the web version. New activity still appears in Alerts."];
  }
  if (permission === "awaiting_native") {
    return ["Push alerts are coming in a future REROZORA update. New activity always appears in Alerts."];
  }
  if (permission === "blocked") {
    return [
      "Notifications are blocked for REROZORA in Android settings.",
      button("Open Android settings", { action: "settings" }),
    ];
  }
  // Permission alone isn't enough. After the member turns push off, the permission is still
  // "granted" while `enabledByUser` is false, so this block is skipped and the last return offers
  // to turn push on again.
  if (permission === "granted" && enabledByUser) {
    if (registration === "registered") return ["On for this device.", turnOff];
    if (registration === "failed") {
      const again = button("Try again", { action: "enable" });
      return [`Couldn’t register this device: ${error || "try again."}`, html`${again}${turnOff}`];
    }
    // Left for "none" and "awaiting_backend": the member wants push, but the service doesn't have
    // the device yet.
    return ["Notifications are allowed on this device. Push alerts for social activity are coming soon.", turnOff];
  }
  if (permission === "denied") {
    return [
      "Push is off. You can allow it again.",
      button("Allow push notifications", { action: "ask", look: "primary" }),
    ];
  }
  return [
    "Get notified about messages, requests, followers, comments and likes, even when REROZORA is closed.",
    button("Turn on push notifications", { action: "ask", look: "primary" }),
  ];
}

export function pushSection(): { element: HTMLElement; stop: () => void } {
  const element = elementOf(html`<section class="social-push"></section>`);
  const push = findPublished("RerozoraSocialPush");
  // Without a published push object the section stays empty, and callers still get a `stop` they
  // can call.
  if (!push) return { element, stop() {} };
  const show = (status: PushStatus) => {
    const [message, controls] = messageFor(status);
    redraw(
      element,
      html`<h2>Push notifications on this device</h2>
        <p role="status" data-state="${status.permission}/${status.registration}">${message}</p><div>${controls}</div>`,
    );
  };
  onPress(element, {
    settings: push.openSettings,
    enable: push.enable,
    async disable() {
      await push.disable();
      toast("Push turned off for this device.");
    },
    async ask() {
      const isWanted = await confirm({
        title: "Allow notifications?",
        body:
          "REROZORA will ask Android for permission so it can alert you about real-user messages and community " +
          "activity. Previews follow your Play/Direct safety settings. You can turn this off at any time.",
        confirmLabel: "Continue",
      });
      if (!isWanted) return;
      // A refusal also resolves, with the permission as it is now. "denied" and "default" have no
      // entry in `ANSWERS` and get the general text.
      const { permission } = await push.enable();
      toast(ANSWERS.get(permission) ?? "Notifications not allowed.");
    },
  });
  // Fills the section at once, without waiting for the first change.
  show(push.status());
  return { element, stop: push.onChange(show) };
}

const ANSWERS = new Map<PushStatus["permission"], string>([
  ["granted", "Notifications allowed."],
  ["blocked", "Notifications are blocked. You can allow them in Android settings."],
]);
