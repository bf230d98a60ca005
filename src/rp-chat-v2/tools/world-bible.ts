import "./world-bible.css";
import { btn, icon } from "../../chat-ui/ui-components";
import type { IconKey } from "../../chrome/icons/keys";
import { html, type Markup } from "../../kit/html";
import { pluralize } from "../../kit/pluralize";
import { BIBLE_KEYS, BIBLE_TITLES, type BibleKey } from "../../service/world-bible";
import type { RpChatApp } from "../app/app-types";
import { showTextAction } from "../app/text-action";
import type { Tool } from "../app/tool";
import { bibleRoute, categoryIndex } from "../model/categories";
import type { RpData } from "../model/story-data";
import { buttonRow, isSearchedFor, toolSearch } from "./screen-parts";

/** The icon of a category. Most have the category's own name. A category without an icon doesn't compile. */
function pictureOf(key: BibleKey): IconKey {
  if (key === "characters") return "cast_characters";
  if (key === "relationship_history") return "relationships";
  if (key === "story_timeline") return "world_bible_story_timeline_events";
  return key;
}

/**
 * How many records a category lists. Four categories show records of other tools, and two of these also have their own.
 */
function countIn({ bible, cast, relationships, timeline }: RpData, category: BibleKey): number {
  const own = bible[categoryIndex(category)]?.length ?? 0;
  const shared: Partial<Record<BibleKey, number>> = {
    characters: cast.length,
    relationship_history: relationships.length + own,
    current_state: 1 + own,
    story_timeline: timeline.length,
  };
  return shared[category] ?? own;
}

function worldBibleScreen(app: RpChatApp): Markup {
  const categories = BIBLE_KEYS.map((key) => ({ key, label: BIBLE_TITLES[key] }));
  return html`
    ${toolSearch(app, "Find a World Bible category")}
    <div class="bible-grid">
      ${categories
        .filter(({ label }) => isSearchedFor(app, [label]))
        .map(({ key, label }) => {
          const count = countIn(app.model.data, key);
          return html`<button type="button" class="tile bible-card" data-route="${bibleRoute(key)}">
            ${icon(pictureOf(key), true)}
            <strong>${label}</strong>
            <small>${pluralize(count, "entry", "entries")}</small>
          </button>`;
        })}
    </div>
    ${buttonRow(btn("detect-dates", "Detect story dates"), btn("holidays", "Refresh real-world holidays"))}
  `;
}

export const worldBible: Tool = {
  route: "bible",
  title: "World Bible",
  subtitle: "The established people, places and details of your story.",
  parent: "group/vesk",
  icon: "world_bible",
  screen: worldBibleScreen,
  actions: {
    "detect-dates": showTextAction(
      "Detect story dates",
      "Finding dates in a story isn’t available yet. No dates were added.",
    ),
    holidays: showTextAction(
      "Holiday refresh",
      "No verified holiday region or calendar service is connected. No holidays were added.",
    ),
  },
};
