/*
 * Ties routes to the screens that have modules of their own, along with their titles, parents and
 * icons. Each host is named only in a dynamic import inside a function given to `lazyModule`, so
 * this list has no static import of a host. The activity log is the exception among the entries:
 * it has no route and is offered as a named module.
 */
import type { Tool, ToolHandlers } from "../app/tool";
import { ABOUT } from "../modules/about";
import { CATEGORY_SPECS } from "../modules/world-bible/categories";
import { lazyModule } from "./lazy-module";

/**
 * Has no route of its own because it is registered twice below, as "cast" and as "cast/", so that
 * the list and the address of a single character share one definition.
 */
const castTool: Omit<Tool, "route"> = {
  title: "Cast & Characters",
  subtitle: ABOUT.cast,
  parent: "group/characters",
  icon: "cast_characters",
  className: "wide cast-module-page",
  screen: { module: lazyModule(async () => (await import("./cast")).castHost) },
};
/**
 * Registered under two routes in the same way as the cast.
 */
const pairsTool: Omit<Tool, "route"> = {
  title: "Relationships",
  subtitle: ABOUT.relationships,
  parent: "group/characters",
  icon: "relationships",
  className: "wide relationships-module-page",
  screen: { module: lazyModule(async () => (await import("./relationships")).relationshipsHost) },
};

/**
 * The place is an index into `CATEGORY_SPECS`, so the order of that list decides what an address
 * shows. The pattern is needed because `Number("")` is 0: without it, an empty place would count
 * as the first category. An index past the end gives undefined.
 */
const categoryAt = (place: string) => (/^\d+$/.test(place) ? CATEGORY_SPECS[Number(place)] : undefined);

/** The tools whose screens are modules of their own. */
export const HOSTED: readonly (Tool | ToolHandlers)[] = [
  {
    route: "bible/",
    // A place without a category gets an empty title instead of an error.
    title: (place) => categoryAt(place)?.title ?? "",
    subtitle: (place) => categoryAt(place)?.subtitle ?? "",
    screen: { module: lazyModule(async () => (await import("./world-bible")).worldBibleHost) },
  },
  {
    route: "memories",
    title: "Memories",
    subtitle: ABOUT.memories,
    parent: "group/vesk",
    icon: "memories",
    screen: { module: lazyModule(async () => (await import("./memories")).memoriesHost) },
  },
  {
    route: "knowledge",
    title: "Knowledge & Theories",
    subtitle: ABOUT.knowledge,
    parent: "group/vesk",
    icon: "knowledge_theories",
    className: "wide",
    screen: { module: lazyModule(async () => (await import("./knowledge")).knowledgeHost) },
  },
  { modules: { activity: lazyModule(async () => (await import("./activity")).activityHost) } },
  {
    route: "imports",
    title: "Imported RP History",
    subtitle: "Explore the original history imported into this RP.",
    parent: "group/vesk",
    icon: "imported_rp_history",
    screen: { module: lazyModule(async () => (await import("./imported-history")).importedHistoryHost) },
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
    screen: { module: lazyModule(async () => (await import("./scene-flow")).sceneFlowHost) },
  },
  {
    route: "scenes",
    title: "Scene Manager",
    subtitle: ABOUT.scenes,
    parent: "group/story",
    icon: "story_scene",
    screen: { module: lazyModule(async () => (await import("./scene-manager")).sceneManagerHost) },
  },
];
