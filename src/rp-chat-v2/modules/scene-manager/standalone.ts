/*
 * Wraps the scene screen in navigation for a page without a host, and supplies the messages and
 * the sample scene for such a page. The navigation above and below is built once when the module
 * loads, and standalonePage only places the given screen between the two. The sample is written as
 * loose data and passes through normalizeScene, which therefore has to fill in what is left out
 * here, such as the status of threads and events.
 */
import { icon } from "../../../chat-ui/ui-components";
import { attributes, html, type Markup } from "../../../kit/html";
import { standaloneShell } from "../frame/standalone-shell";
import { normalizeScene } from "./records";
import { actionButton } from "./screen";

/** The screen on a page of its own, with a navigation around it. */
export const standalonePage = (screen: Markup): Markup => html`${shell}${screen}${bar}`;

/**
 * Fixed markup with "Story & Scene" as the current entry. It doesn't depend on the scene or on the
 * chosen tab.
 */
const shell = standaloneShell({
  prefix: "sn",
  label: "App sections",
  entries: ["VESK & Continuity", "Story & Scene"],
  current: "Story & Scene",
  // The visible text of an entry is also the name it sends, so rewording an entry changes what the
  // "app" action receives.
  control: (entry) => attributes({ "data-act": "app", "data-name": entry }),
});

/**
 * The buttons use three actions: "app" for another screen, "section" for another section and "tab"
 * for this one. Scene is marked as selected whichever tab is open, and it leads back to the
 * current scene.
 */
const bar = html`<nav class="module-bar" aria-label="Scene sections">
  ${actionButton("app", html`${icon("book")}World Bible`, "", { "data-name": "World Bible" })}
  ${actionButton("section", html`${icon("people")}Cast`, "", { "data-name": "Cast & Characters" })}
  ${actionButton("tab", html`${icon("scene")}Scene`, "selected", { "data-name": "current" })}
  ${actionButton("section", html`${icon("clock")}Timeline`, "", { "data-name": "Timeline & Events" })}
</nav>`;

/** Messages for a page without a host that could save something or open other screens. */
export const STANDALONE_TEXTS = {
  sent: "Scene-only request sent to host adapter (offline demo: no AI run).",
  notConnected: "Scene-only extraction is not connected yet. No story facts will be invented.",
  section: "This section opens through the host app after integration.",
  app: "This screen is part of the host app.",
};

/** The scene that is shown on a page of its own, where there is no story. */
export const SAMPLE_SCENE = normalizeScene({
  rpId: "offline-demo",
  id: "scene-lantern-room",
  revision: "sample-1",
  title: "The lamp that would not go out",
  locationId: "location-lantern-room",
  locationLabel: "Skerry Light · Lantern room",
  storyTime: "14 November 1871, 23:40",
  environment: "Gale from the west · Salt on the glass · One lamp",
  description: "The relief boat is two days late. Somebody has lit the second lamp, and nobody admits to it.",
  notes: "The logbook lies open at the wrong week. Keep an eye on who has the key.",
  clockAccuracy: "exact",
  cast: [
    person("persona-noor", "Noor", "Relief keeper", "present", "Came up the stairs with the logbook.", "persona"),
    person("tobias", "Tobias", "Head keeper", "present", "Speaks from beside the lens."),
    person("ines", "Ines", "Ship’s surgeon", "present", "Was asked to sit down in message 41."),
    person("finch", "Finch", "Keeper’s boy", "unknown", "Last heard on the stairs."),
    person("anne", "Anne", "Harbour mistress", "off_screen", "Waits on the mainland."),
  ],
  threads: [
    { id: "thread-key", title: "Find out who has the second key", kind: "plan", evidence: "Accepted message 38" },
    { id: "thread-boat", title: "Why the boat turned back", kind: "conversation", evidence: "Accepted message 33" },
    { id: "thread-letter", title: "What Anne wrote to Tobias", kind: "conversation", evidence: "Accepted message 29" },
  ],
  events: [
    { id: "event-lamp", text: "The second lamp is burning.", evidence: "Accepted message 40" },
    { id: "event-storm", text: "The gale keeps every boat in harbour.", evidence: "Accepted message 31" },
  ],
  history: [
    past(
      "history-landing",
      "The landing",
      "Skerry Light · Jetty",
      "12 November 1871, 15:10",
      "Two came ashore. Three were expected.",
    ),
    past(
      "history-supper",
      "Supper for four",
      "Skerry Light · Kitchen",
      "12 November 1871, 19:00",
      "The fourth plate stayed empty.",
    ),
    past(
      "history-stairs",
      "Steps on the stairs",
      "Skerry Light · Stairs",
      "14 November 1871, 23:10",
      "Finch went to look.",
    ),
    {
      ...past(
        "history-mark",
        "Before the lamp",
        "Skerry Light · Stairs",
        "14 November 1871, 23:30",
        "Everybody was still downstairs.",
      ),
      kind: "checkpoint",
      source: "manual",
    },
  ],
});

/**
 * Has to remain a function declaration, like past below. SAMPLE_SCENE calls both while the module
 * loads, and only hoisting makes them available above their own lines; arrow functions in
 * constants would throw there.
 */
function person(
  identityId: string,
  name: string,
  role: string,
  presence: string,
  evidence: string,
  kind = "character",
) {
  // Picture files are named without the prefix: "persona-noor" leads to noor.webp, while "tobias"
  // has no prefix and stays as it is.
  const picture = identityId.replace("persona-", "");
  return {
    identityId,
    name,
    role,
    presence,
    evidence,
    kind,
    portrait: `./assets/features/cast-characters/${picture}.webp`,
  };
}

/**
 * Makes a transition by default. The bookmark in the sample spreads such an entry and then sets
 * its own kind and source; those must come after the spread, or "transition" would win.
 */
function past(id: string, title: string, location: string, storyTime: string, note: string) {
  return { id, title, location, storyTime, note, kind: "transition" };
}
