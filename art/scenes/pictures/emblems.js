// A category's icon over evening hills. It is quiet enough to be next to text, many times on a page.
import { readFile } from "node:fs/promises";
import { fileURLToPath } from "node:url";
import { glow, mist } from "../kit/draw.js";
import { NIGHT, ridge, sky, stars } from "../kit/nature.js";

const ICONS = fileURLToPath(new URL("../../../public/assets/rerozora-icons/", import.meta.url));

/** Each World Bible category, with the icon that stands for it and hills of its own. */
export const CATEGORY_EMBLEMS = [
  ["overview", "overview"],
  ["history-backstory", "history_backstory"],
  ["background-facts", "background_facts"],
  ["core-canon", "core_canon"],
  ["locations", "locations"],
  ["secrets-knowledge", "secrets_knowledge"],
  ["groups-factions", "groups_factions"],
  ["important-objects", "important_objects"],
  ["world-rules", "narrative_boundaries"],
  ["current-state", "current_state"],
  ["physical-continuity", "physical_continuity"],
  ["important-dates", "important_dates"],
  ["story-timeline", "world_bible_story_timeline_events"],
  ["custom-entries", "custom_entries"],
  ["characters", "cast_characters"],
  ["relationships", "relationships"],
];

export const emblem = (icon, seed) => async (w, h) => {
  const picture = (await readFile(`${ICONS}${icon}.png`)).toString("base64");
  const size = w * 0.62;
  const [x, y] = [(w - size) / 2, h * 0.2];
  return (
    sky(w, h, NIGHT) +
    stars(w, h * 0.6, 40, seed) +
    mist({ y: h * 0.35, w, h: h * 0.4, color: "#dcbcf2", strength: 0.4, seed }) +
    ridge({ w, h, y: h * 0.82, rise: h * 0.3, seed, paint: ["#6b4f96", "#8f70b0"] }) +
    ridge({ w, h, y: h * 0.94, rise: h * 0.2, seed: seed + 4, paint: ["#33204f", "#4c3570"] }) +
    glow(w / 2, y + size / 2, size * 0.9, "#d9bcff", 0.5) +
    `<image x="${x}" y="${y}" width="${size}" height="${size}" href="data:image/png;base64,${picture}"/>`
  );
};

/** The pictures next to an entry of knowledge, and next to an entry in the story engine's log. */
export const RECORD_EMBLEMS = [
  ["knowledge/archive", "all_help_articles"],
  ["knowledge/letter", "contact_us"],
  ["knowledge/lantern", "knowledge_theories"],
  ["knowledge/map", "locations"],
  ["knowledge/mirror", "total_characters"],
  ["knowledge/observatory", "pov_narration"],
  ["vesk-activity/chat", "my_rps"],
  ["vesk-activity/world-bible", "world_bible"],
  ["vesk-activity/memory", "memories"],
  ["vesk-activity/timeline", "timeline_events"],
  ["vesk-activity/knowledge", "knowledge_theories"],
  ["vesk-activity/system", "settings"],
  ["vesk-activity/import", "imported_rp_history"],
];
