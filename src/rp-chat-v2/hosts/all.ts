import type { Doings, Screen, Tool } from "../app/tool";
import { cast } from "../tools/cast";
import { imports } from "../tools/imports";
import { knowledge } from "../tools/knowledge";
import { archivedMemories, memories } from "../tools/memories";
import { pastScenes } from "../tools/past-scenes";
import { relationships } from "../tools/relationships";
import { sceneFlow } from "../tools/scene-flow";
import { bibleCategory } from "../tools/world-bible";
import { loadedLate } from "./loaded-late";

const castScreen: Screen = { module: loadedLate(async () => (await import("./cast")).castHost) };
const castTool = { title: "Cast & Characters", className: "wide cast-module-page", screen: castScreen };

const pairsScreen: Screen = { module: loadedLate(async () => (await import("./relationships")).relationshipsHost) };
const pairsTool = { title: "Relationships", className: "wide relationships-module-page", screen: pairsScreen };

/** The tools whose screens are modules of their own. They lie over those that the app draws itself. */
export const HOSTED: readonly (Tool | Doings)[] = [
  { ...bibleCategory, screen: { module: loadedLate(async () => (await import("./world-bible")).worldBibleHost) } },
  { ...memories, screen: { module: loadedLate(async () => (await import("./memories")).memoriesHost) } },
  archivedMemories,
  { ...knowledge, screen: { module: loadedLate(async () => (await import("./knowledge")).knowledgeHost) } },
  { modules: { activity: loadedLate(async () => (await import("./activity")).activityHost) } },
  { ...imports, screen: { module: loadedLate(async () => (await import("./imported-history")).importedHistoryHost) } },
  { ...cast, ...castTool },
  { route: "cast/", ...castTool },
  { ...relationships, ...pairsTool },
  { route: "relationships/", ...pairsTool },
  { ...sceneFlow, screen: { module: loadedLate(async () => (await import("./scene-flow")).sceneFlowHost) } },
  { ...pastScenes, screen: { module: loadedLate(async () => (await import("./scene-manager")).sceneManagerHost) } },
];
