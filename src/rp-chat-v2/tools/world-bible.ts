import "./world-bible.css";
import { btn, icon, note } from "../../conversation/ui-components";
import { html, type Markup } from "../../kit/html";
import type { RpChatApp } from "../app/app-types";
import { says } from "../app/says";
import type { Tool } from "../app/tool";
import { noSuchTool } from "../app/tool-screen";
import { BIBLE, BIBLE_KEYS } from "../model/categories";
import type { RpData } from "../model/story-data";
import { entryCards } from "./entry-cards";
import { isSearchedFor, searchBox, tools, withIcon } from "./pieces";

const PICTURES = [
  "overview",
  "history_backstory",
  "background_facts",
  "cast_characters",
  "relationships",
  "core_canon",
  "locations",
  "secrets_knowledge",
  "groups_factions",
  "important_objects",
  "world_rules",
  "current_state",
  "physical_continuity",
  "important_dates",
  "world_bible_story_timeline_events",
  "custom_entries",
];

/** What a category lists. Three of them show the records of other tools. */
function recordsOf({ bible, cast, relationships, timeline }: RpData, index: number): readonly unknown[] {
  const shared = { characters: cast, relationship_history: relationships, story_timeline: timeline };
  const key = BIBLE_KEYS[index] ?? "";
  return key in shared ? shared[key as keyof typeof shared] : (bible[index] ?? []);
}

function worldBibleScreen(app: RpChatApp): Markup {
  const categories = BIBLE.map((label, index) => ({ label, index })).filter(({ label }) => isSearchedFor(app, [label]));
  return html`${searchBox(app, "Find a World Bible category")}<div class="bible-grid">${categories.map(
    ({ label, index }) => {
      const count = recordsOf(app.model.data, index).length;
      return html`<button type="button" class="tile bible-card" data-route="bible/${index}">${icon(PICTURES[index], true)}<strong>${label}</strong><small>${count} ${count === 1 ? "entry" : "entries"}</small></button>`;
    },
  )}</div>${tools(btn("detect-dates", "Detect story dates"), btn("holidays", "Refresh real-world holidays"))}`;
}

function categoryScreen(app: RpChatApp, place: string): Markup {
  const { bible } = app.model.data;
  const rows = Object.hasOwn(bible, place) && bible[place];
  if (!rows) return noSuchTool();
  const kind = `bible-${place}`;
  return html`${searchBox(app, "Search entries")}${tools(
    btn(`add-entry:${kind}`, withIcon("plus", "Add entry"), "primary"),
    btn(`rebuild:bible:${place}`, withIcon("refresh", "Autofill category")),
  )}${entryCards(app, rows, kind)}${note(
    "Manual changes are authoritative. Generated entries show a link to committed source text. Live cast and relationships remain separate.",
  )}`;
}

export const worldBible: Tool = {
  route: "bible",
  title: "World Bible",
  subtitle: "The established people, places and details of your story.",
  parent: "group/vesk",
  icon: "world_bible",
  screen: worldBibleScreen,
  actions: {
    "detect-dates": says(
      "Detect story dates",
      "The canonical synthetic transcript has a known time phase but no absolute calendar date. No date was invented.",
    ),
    holidays: says(
      "Holiday refresh · mock only",
      "No verified holiday region or calendar service is connected. No holidays were added. The real holiday workflow requires isolated backend integration.",
    ),
  },
};

export const bibleCategory: Tool = {
  route: "bible/",
  title: (place) => (/^\d+$/.test(place) ? (BIBLE[Number(place)] ?? "") : ""),
  screen: categoryScreen,
};
