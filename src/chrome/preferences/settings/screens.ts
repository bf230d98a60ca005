/*
 * Holds the table of settings screens and finds the one that a view name asks for. settingsPage
 * passes the name from the address to screenOf, writes the heading and caption into the page,
 * turns `back` into a link and calls `content` with the preferences record. Contents are
 * functions, so a screen's markup is built when it is drawn, and built again when it is redrawn.
 * screenOf reads a table declared below it, so it can be called only after this module has loaded.
 */
import { pageAddress } from "../../../kit/address";
import { html, type Markup } from "../../../kit/html";
import type { PreferencesRecord } from "../record";
import { linkRow, settingsAddress } from "./controls";
import { accessibility, appearance, audio, language, social } from "./preference-screens";
import { aboutScreen, accountScreen, privacyScreen, storageScreen } from "./service-screens";

export interface Screen {
  /**
   * Also used for the title of the browser tab.
   */
  heading: string;
  /**
   * Written as plain text, so markup in it would be shown as it stands.
   */
  caption: string;
  /** Where its Back link leads: another screen, or the home page. */
  back: "home" | "main" | "preferences";
  /**
   * Called at the first draw and again when the preferences change in another tab; the account
   * screen is also redrawn on a session event. It must therefore give the whole content each time.
   * Screens without preferences simply take no parameter.
   */
  content(record: PreferencesRecord): Markup;
}

const CAPTION = "Customize your experience.";
/**
 * The caption comes last so that it can be left out: "language" gets the general one, while
 * "preferences" brings "Adjust the app to your style." This has to stand above the table, which
 * calls it while the module loads.
 */
const screen = (heading: string, back: Screen["back"], content: Screen["content"], caption = CAPTION): Screen => ({
  heading,
  caption,
  back,
  content,
});

/** An unknown view opens an empty screen. */
export const screenOf = (view: string): Screen => SCREENS.get(view) ?? screen("Settings", "preferences", () => html``);

/**
 * The keys are the values of `view` in the address, matched exactly: "audio" opens a screen,
 * "Audio" the empty one. A Map finds only what was put in, whereas a plain object would also
 * answer to inherited names such as "constructor". The views "chat", "roleplay" and "memory" have
 * no row in the two menus here, but an address that names them opens them.
 */
const SCREENS = new Map<string, Screen>([
  [
    "main",
    screen(
      "Settings",
      "home",
      () => html`
        ${linkRow("Account", "Profile, email, security", "account", settingsAddress("account"))}
        ${linkRow("Preferences", "App behaviour and personal settings", "sliders", settingsAddress("preferences"))}
        ${linkRow("Notifications", "Push notifications and alerts", "bell", pageAddress("notification-settings"))}
        ${linkRow("Privacy & Safety", "Your data and content controls", "shield", settingsAddress("privacy"))}
        ${linkRow("Storage & Data", "Manage your app data", "cloud", settingsAddress("storage"))}
        ${linkRow("Help & Support", "Guides, tickets, contact us", "help", pageAddress("support"))}
        ${linkRow("About", "App version, terms and legal", "info", settingsAddress("about"))}`,
    ),
  ],
  [
    "preferences",
    screen(
      "Preferences",
      "main",
      () => html`
        ${linkRow("Appearance", "Theme, colours, and visual options", "palette", settingsAddress("appearance"))}
        ${linkRow("Language", "App language and translations", "globe", settingsAddress("language"))}
        ${linkRow("Audio", "Sounds, voice settings, and volume", "audio", settingsAddress("audio"))}
        ${linkRow("Social & Messaging", "Texting, group chats, and timing", "people", settingsAddress("social"))}
        ${linkRow("Accessibility", "Options for your comfort", "access", settingsAddress("accessibility"))}`,
      "Adjust the app to your style.",
    ),
  ],
  ["appearance", screen("Appearance", "preferences", appearance, "Make the app feel like home.")],
  [
    "chat",
    screen(
      "RP controls",
      "preferences",
      () => linkRow("My RPs", "Open a story and its RP Control Centre.", "book", pageAddress("rps")),
      "Generation and response controls belong to each RP.",
    ),
  ],
  ["account", screen("Account Settings", "main", accountScreen)],
  ["language", screen("Language", "preferences", language)],
  ["audio", screen("Audio", "preferences", audio)],
  [
    "roleplay",
    screen("Chat & Roleplay", "preferences", () =>
      linkRow(
        "RP Control Centre",
        "Open a story to manage generation, narration and VESK.",
        "sliders",
        pageAddress("rps"),
      ),
    ),
  ],
  [
    "memory",
    screen("Memory & Context", "preferences", () =>
      linkRow(
        "VESK & Continuity",
        "World Bible, memories and context are managed inside each RP.",
        "brain",
        pageAddress("rps"),
      ),
    ),
  ],
  ["social", screen("Social & Messaging", "preferences", social)],
  ["accessibility", screen("Accessibility", "preferences", accessibility)],
  ["privacy", screen("Privacy & Safety", "main", privacyScreen)],
  ["storage", screen("Storage & Data", "main", storageScreen)],
  ["about", screen("About", "main", aboutScreen)],
]);
