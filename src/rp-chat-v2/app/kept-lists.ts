import { keepWithEntry, keptWithEntry } from "../../kit/kept-view";
import { type Fields, recordOf } from "../../kit/read";
import type { ListView } from "../features/frame/as-left";

/**
 * What members have set in the story's lists: searches, filters, the page. It is kept with the entry of the browser's
 * history, and so is still there after a visit to the chat, Back or a reload. A newly opened story begins without any.
 */
export type KeptLists = Readonly<Record<string, Fields>>;

/** The name under which the app remembers whether the log of the story engine is unfolded. */
export const ACTIVITY_HISTORY = "activity-history";

const KEY = "rerozoraRpLists";

export const keptLists = (): KeptLists =>
  Object.fromEntries(Object.entries(recordOf(keptWithEntry(KEY))).map(([list, view]) => [list, recordOf(view)]));

/** Also called after Back, since that entry of the history may hold an older state of the lists. */
export const keepLists = (lists: KeptLists): void => keepWithEntry(KEY, lists);

/** The kept settings of one list in the open story, under the name that its tool gives it. */
export function listView(
  { state, model }: { state: { lists: KeptLists }; model: { activeId: string } },
  name: string,
): ListView {
  const key = `${model.activeId}/${name}`;
  return {
    read: () => state.lists[key] ?? {},
    keep(view) {
      state.lists = { ...state.lists, [key]: view };
      keepLists(state.lists);
    },
  };
}
