/*
 * Draws the privacy settings, loads their stored values and sends each change to the service at
 * once. `privacySettings` first attaches its listeners to the surrounding element and draws the
 * frame, then loads the choices into a part of it, so the listeners keep working when that part is
 * redrawn. The tables of choices, switches and links determine what is drawn, and their keys are
 * also the keys of the patch that is sent. `stored` holds the last values known from the service
 * and is what a refused choice returns to.
 */
import { rowArrow } from "../../chrome/icons/registry";
import { attributes, draw, html, type Markup } from "../../kit/html";
import { partOf } from "../../kit/part-of";
import { friendly, normalizeError } from "../contracts";
import { socialLayer } from "../data";
import { hubQuery } from "../hub/address";
import type { ViewName } from "../hub/sections";
import type { SocialView } from "../hub/view";
import { load } from "../kit/states";
import { toast } from "../kit/toast";
import type { PrivacyPreferences } from "../records";
import { saveSwitches, settingSwitch } from "./setting-switch";

/** Who may see the member and write to them. */
export const privacy: SocialView = async (place, _params, hub) => {
  hub.setTitle("Social privacy");
  await privacySettings(place);
  return undefined;
};

type Choice = "profileVisibility" | "whoCanMessage";
/**
 * Whatever isn't one of the two choices counts as a switch, so a new preference that isn't simply
 * on or off has to be added to `Choice`.
 */
type Switch = Exclude<keyof PrivacyPreferences, Choice>;

/**
 * The first text of each value is what the service receives, so it must be one that the preference
 * accepts. The label and note are only shown.
 */
const CHOICES: readonly (readonly [
  Choice,
  string,
  readonly (readonly [value: string, label: string, note?: string])[],
])[] = [
  [
    "profileVisibility",
    "Profile visibility",
    [
      ["public", "Public", "Anyone on REROZORA can see your profile"],
      ["followers", "Followers only", "Only approved followers see creations and activity"],
      ["private", "Private", "Only your handle and picture are visible"],
    ],
  ],
  [
    "whoCanMessage",
    "Who can message you",
    [
      ["everyone", "Everyone"],
      ["followers", "People you follow back"],
      ["nobody", "Nobody"],
    ],
  ],
];

const SWITCHES: readonly (readonly [Switch, string, string?])[] = [
  ["allowMessageRequests", "Allow message requests", "People who can’t message you directly can send a request"],
  ["requireFollowApproval", "Approve new followers", "New followers need your approval"],
  ["showFollowLists", "Show followers & following lists"],
  ["showActivity", "Show creator activity on your profile"],
];

const MORE_SETTINGS: readonly (readonly [ViewName, string])[] = [
  ["follow-requests", "Follow requests"],
  ["requests", "Message requests"],
  ["blocked", "Blocked accounts"],
  ["notification-prefs", "Notification preferences"],
];

/** Saves each setting as soon as it is changed. A setting that can't be saved goes back to its old value. */
export async function privacySettings(place: HTMLElement): Promise<void> {
  // Undefined until the preferences have been loaded; until then the listener for the choices
  // ignores changes.
  let stored: PrivacyPreferences | undefined;
  const send = async (patch: Partial<PrivacyPreferences>) => {
    const answer = await socialLayer().updatePrivacy(patch);
    // The service's answer is laid over the old values, so what it reports counts and not what was
    // asked for. If the call fails, this line isn't reached and `stored` keeps the old values that
    // the listener below needs.
    if (stored) stored = { ...stored, ...answer };
    toast("Privacy updated.");
  };
  saveSwitches(place, (key, isOn) => send({ [key]: isOn }));
  place.addEventListener("change", async ({ target }) => {
    // Change events from the whole area arrive here, and those of inputs other than radio buttons
    // are left to `saveSwitches`.
    if (!(target instanceof HTMLInputElement) || target.type !== "radio" || !stored) return;
    // The cast holds because `settings` names its radio buttons after the keys in `CHOICES`.
    const key = target.name as Choice;
    try {
      await send({ [key]: target.value });
    } catch (failure) {
      // If "everyone" is stored and "nobody" is refused, this finds the button for "everyone".
      // Checking it unchecks "nobody", as both share a name, and a change made by a script fires
      // no event, so nothing is sent again.
      const old = place.querySelector<HTMLInputElement>(`input[name="${key}"][value="${stored[key]}"]`);
      if (old) old.checked = true;
      toast(friendly(normalizeError(failure)), "error");
    }
  });
  // The links below the settings also work if the settings can't be loaded.
  draw(place, html`<div class="social-settings"><div data-choices></div>${moreSettings()}</div>`);
  await load(partOf(place, "[data-choices]"), async () => {
    // Set before the markup is returned, so `stored` is ready by the time there is a choice to
    // press.
    stored = await socialLayer().getPrivacy();
    return settings(stored);
  });
}

const moreSettings = (): Markup => html`
  <nav aria-label="More privacy settings">
    ${MORE_SETTINGS.map(
      ([view, label]) =>
        html`<button type="button" class="social-link-row" data-opens="${hubQuery(view)}">
          <span>${label}</span>
          ${rowArrow()}
        </button>`,
    )}
  </nav>
  <p class="social-note">
    Social messages are private to the people in the conversation and are never used for roleplay memory or AI training.
  </p>
`;

const settings = (stored: PrivacyPreferences): Markup => html`
  ${CHOICES.map(
    ([key, legend, values]) =>
      html`<fieldset>
        <legend>${legend}</legend>
        ${values.map(
          ([value, label, note]) =>
            html`<label class="social-setting">
              <input type="radio" name="${key}" value="${value}" ${attributes({ checked: stored[key] === value })}>
              <span>${label}${note && html`<small>${note}</small>`}</span>
            </label>`,
        )}
      </fieldset>`,
  )}
  ${SWITCHES.map(([key, label, note]) => settingSwitch(key, label, stored[key], note))}
`;
