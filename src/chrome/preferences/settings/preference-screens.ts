/*
 * Builds the markup of the screens for looks, language, sound, social pages and comfort. The
 * functions here store nothing and listen to nothing: they hand titles, keys and choices to the
 * shared controls and return what those make. settingsPage draws the result, then calls showChosen
 * with the same record, and gives storeChanges the function that saves. A redraw replaces the
 * markup, so nothing may be kept in it that isn't in the record.
 */
import { pageAddress } from "../../../kit/address";
import { html, type Markup } from "../../../kit/html";
import type { PreferencesRecord } from "../record";
import { accentRow, card, choiceRow, linkRow, plainRow, rangeCard, selectCard, toggleRow } from "./controls";

export function appearance(record: PreferencesRecord): Markup {
  // Neither choiceRow nor accentRow is given the record, so their markup is the same whatever is
  // saved. The saved choice can only show once settingsPage has called showChosen after drawing.
  const theme = choiceRow("theme", "theme-choices", [
    ["plum", "Plum"],
    ["light", "Light"],
    ["dark", "Dark"],
  ]);
  // The second item of each pair is a colour here, not a wording as in the other rows.
  const accent = accentRow([
    ["plum", "#9b70c2"],
    ["violet", "#8352b0"],
    ["lavender", "#ae8be8"],
    ["blue", "#7194f1"],
    ["teal", "#5bb3aa"],
  ]);
  const background = choiceRow("background", "background-choices", [
    ["default", "Default"],
    ["gradient", "Gradient"],
    ["image", "Image"],
  ]);
  // The empty `appearance-images` element is a place to fill: settingsPage looks it up by this
  // class after each draw and adds the image pickers. Without it the screen would have none.
  return html`
    ${card("App Theme", "", theme)}
    ${card("Accent Colour", "", accent)}
    ${card("Background Style", "", background)}
    <div class="appearance-images"></div>
    ${toggleRow(record, "compact", "Compact Mode", "Slightly reduce spacing to show more content.", "list")}
  `;
}

export const language = (record: PreferencesRecord): Markup => html`
  ${selectCard(
    record,
    "language",
    "App Language",
    [
      ["en", "English"],
      ["pt", "Português"],
      ["es", "Español"],
      ["fr", "Français"],
      ["de", "Deutsch"],
    ],
    "Save your preferred language. Translations are not yet connected.",
  )}
  ${selectCard(record, "translationLanguage", "Translate messages to", [
    ["off", "Off"],
    ["en", "English"],
    ["pt", "Português"],
    ["es", "Español"],
    ["fr", "Français"],
  ])}
  ${toggleRow(
    record,
    "autoTranslate",
    "Auto-Translate",
    "Translate messages when supported by the chat service.",
    "globe",
  )}
`;

/**
 * The playback speed has its fallback before the spread, so a saved value wins: an empty record
 * gives "1", and one with voiceSpeed "1.5" gives "1.5". The spread makes a new object, so the
 * fallback doesn't get into the record itself.
 */
export const audio = (record: PreferencesRecord): Markup => html`
  ${linkRow(
    "Notification Sound",
    "Manage sound alongside notification preferences.",
    "bell",
    pageAddress("notification-settings"),
  )}
  ${toggleRow(record, "voicePlayback", "Voice Playback", "Allow spoken responses when supported.", "audio")}
  ${toggleRow(
    record,
    "popupChime",
    "Popup Crystal Chime",
    "Play a soft crystal chime when a REROZORA popup opens, when supported.",
    "audio",
  )}
  ${rangeCard(record, "soundVolume", "Sound Volume", 70, "When supported.")}
  ${rangeCard(record, "voiceVolume", "Voice Volume", 80, "When supported.")}
  ${selectCard(
    { voiceSpeed: "1", ...record },
    "voiceSpeed",
    "Playback Speed",
    [
      ["0.75", "0.75×"],
      ["1", "1×"],
      ["1.25", "1.25×"],
      ["1.5", "1.5×"],
    ],
    "When supported.",
  )}
`;

/**
 * Titles of the rows, each with the `view` it opens on the social page. The rows are drawn in the
 * order written here.
 */
const SOCIAL_PLACES = {
  "Open Messages": "messages",
  "My social profile": "profile",
  "Social privacy & messaging": "privacy",
  "Message requests": "requests",
  "Blocked accounts": "blocked",
  "Social notification preferences": "notification-prefs",
};

export const social = (): Markup => html`
  ${card("REROZORA Social", "Direct messages and group conversations use your connected community account.")}
  ${Object.entries(SOCIAL_PLACES).map(([title, view]) => plainRow(title, pageAddress("social", { view })))}`;

export const accessibility = (record: PreferencesRecord): Markup => html`
  ${toggleRow(record, "reduceMotion", "Reduce Motion", "Minimize animations and effects.", "sparkle")}
  ${selectCard(record, "textSize", "Text Size", [
    ["normal", "Standard"],
    ["large", "Large"],
    ["larger", "Extra large"],
  ])}
  ${toggleRow(record, "highContrast", "High Contrast", "Strengthen text and control boundaries.", "palette")}`;
