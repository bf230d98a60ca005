import type { Tool } from "../app/tool";
import { activity } from "../tools/activity";
import { imports } from "../tools/imports";
import { knowledge } from "../tools/knowledge";
import { archivedMemories, memories } from "../tools/memories";

import { bibleCategory } from "../tools/world-bible";
import { loadedLate } from "./host";

/** The tools whose screens are modules of their own. They lie over those that the app draws itself. */
export const HOSTED: readonly Tool[] = [
  { ...bibleCategory, screen: { module: loadedLate(async () => (await import("./world-bible")).worldBibleHost) } },
  { ...memories, screen: { module: loadedLate(async () => (await import("./memories")).memoriesHost) } },
  archivedMemories,
  { ...knowledge, screen: { module: loadedLate(async () => (await import("./knowledge")).knowledgeHost) } },
  { ...activity, screen: { module: loadedLate(async () => (await import("./activity")).activityHost) } },
  { ...imports, screen: { module: loadedLate(async () => (await import("./imported-history")).importedHistoryHost) } },
];
