import type { Doings, Screen, Tool } from "../app/tool";
import { CATEGORY_SPECS } from "../features/world-bible/categories";
import { BIBLE } from "../model/categories";
import { loadedLate } from "./loaded-late";

const castTool = {
  title: "Cast & Characters",
  subtitle: "View and edit the characters in this RP. Texting/VIP variants are merged into the same character.",
  parent: "group/characters",
  icon: "cast_characters",
  className: "wide cast-module-page",
  screen: { module: loadedLate(async () => (await import("./cast")).castHost) } satisfies Screen,
};
const pairsTool = {
  title: "Relationships",
  subtitle: "Each relationship is its own story. Track trust, affection, tension, shared history and how bonds evolve.",
  parent: "group/characters",
  icon: "relationships",
  className: "wide relationships-module-page",
  screen: { module: loadedLate(async () => (await import("./relationships")).relationshipsHost) } satisfies Screen,
};

/** The tools whose screens are modules of their own. */
export const HOSTED: readonly (Tool | Doings)[] = [
  {
    route: "bible/",
    title: (place) => (/^\d+$/.test(place) ? (BIBLE[Number(place)] ?? "") : ""),
    subtitle: (place) => (/^\d+$/.test(place) ? (CATEGORY_SPECS[Number(place)]?.subtitle ?? "") : ""),
    screen: { module: loadedLate(async () => (await import("./world-bible")).worldBibleHost) },
  },
  {
    route: "memories",
    title: "Memories",
    subtitle:
      "Meaningful experiences and conversations remembered across your story. The moments that make every character feel real.",
    parent: "group/vesk",
    icon: "memories",
    screen: { module: loadedLate(async () => (await import("./memories")).memoriesHost) },
  },
  {
    route: "knowledge",
    title: "Knowledge & Theories",
    subtitle:
      "Information, clues, beliefs, suspicions and unanswered questions from your RP. What is known stays separate from what is only suspected.",
    parent: "group/vesk",
    icon: "knowledge_theories",
    className: "wide",
    screen: { module: loadedLate(async () => (await import("./knowledge")).knowledgeHost) },
  },
  { modules: { activity: loadedLate(async () => (await import("./activity")).activityHost) } },
  {
    route: "imports",
    title: "Imported RP History",
    subtitle: "Explore the original history imported into this RP.",
    parent: "group/vesk",
    icon: "imported_rp_history",
    screen: { module: loadedLate(async () => (await import("./imported-history")).importedHistoryHost) },
  },
  { route: "cast", ...castTool },
  { route: "cast/", ...castTool },
  { route: "relationships", ...pairsTool },
  { route: "relationships/", ...pairsTool },
  {
    route: "flow",
    title: "Scene Flow",
    subtitle: "Choose how your scene and story progress.",
    parent: "group/story",
    icon: "story_progression",
    screen: { module: loadedLate(async () => (await import("./scene-flow")).sceneFlowHost) },
  },
  {
    route: "scenes",
    title: "Scene Manager",
    subtitle:
      "Manage the current scene, locations, character presence and scene history. Scene information follows your accepted RP.",
    parent: "group/story",
    icon: "story_scene",
    screen: { module: loadedLate(async () => (await import("./scene-manager")).sceneManagerHost) },
  },
];
