/*
 * Draws the notification switches from the choices stored on this device and stores each change at
 * once, without a save button. One listener on the root serves all switches: it finds the key on
 * the label around the changed input, writes the new value through `changeJson`, and reports the
 * result in the status line below the switches.
 */
import { icon } from "../icons/registry";
import "./notification-pages.css";
import { closestTo } from "../../kit/closest-to";
import { draw, html, type Markup } from "../../kit/html";
import { markFieldsSaved } from "../../kit/mark-fields-saved";
import type { Fields } from "../../kit/read";
import { say } from "../../kit/status";
import { changeJson, deviceStore, readJson } from "../../kit/storage";
import { NOT_KEPT } from "./not-kept";
import { readSwitches, SWITCHES, SWITCHES_KEY, type Switch } from "./switches";

/** The page on which members choose what they are notified of. */
export function notificationSettings(): void {
  const root = document.querySelector("#notification-content");
  if (!root) return;
  // Drawn before the status line is looked up, since that line is part of this markup.
  draw(root, settings(readJson(deviceStore, SWITCHES_KEY, readSwitches)));
  const status = root.querySelector<HTMLElement>("#notification-status");

  root.addEventListener("change", (event) => {
    const { target } = event;
    const key = closestTo(event, "label")?.dataset.notificationSetting;
    if (!(target instanceof HTMLInputElement) || !key) return;
    const on = target.checked;
    // The change is made to the rows as stored now, not as drawn, so other keys keep their values.
    // The first change also writes the defaults of all other switches. Null means that nothing was
    // stored.
    const kept = changeJson(deviceStore, SWITCHES_KEY, readSwitches, (now) => ({ ...now, [key]: on })) !== null;
    // A switch that couldn't be saved goes back.
    if (!kept) target.checked = !on;
    markFieldsSaved(root);
    if (kept) say(status, "Preferences saved on this device.", "done");
    else say(status, NOT_KEPT, "failed");
  });
}

/**
 * Stored values may be of any type, so `Boolean` decides: a stored 0 shows as off.
 */
const settings = (now: Fields): Markup => html`
  ${SWITCHES.map(
    ([section, switches]) => html`<section class="card notification-switches"><h2>${section}</h2>
      ${switches.map((each) => row(each, Boolean(now[each.key])))}</section>`,
  )}
  <p id="notification-status" class="status-line" role="status"></p>
  <p class="notification-note">Your choices are saved on this device. They don’t affect which notifications you get
    yet.</p>`;

/**
 * The label carries the key that the change listener reads, so the input has to stay inside it.
 */
const row = ({ key, label, caption, icon: picture }: Switch, on: boolean): Markup => html`
  <label class="notice-setting" data-notification-setting="${key}">
    <span class="notice-setting-symbol" aria-hidden="true">${icon(picture)}</span>
    <span class="notice-setting-text">${label}${caption && html`<small>${caption}</small>`}</span>
    <input type="checkbox" role="switch" ${on && "checked"}>
  </label>`;
