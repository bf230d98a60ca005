import { keepWithEntry, keptWithEntry } from "../../kit/kept-view";
import { type Fields, recordOf } from "../../kit/read";
import type { ListView } from "../features/frame/as-left";

/**
 * What the story's lists show (a search, filters, the page) is as the member left it, whichever way leads back: out of
 * the chat, by Back, after a reload. A story that is opened anew begins with fresh lists.
 */
export type KeptLists = Readonly<Record<string, Fields>>;

/** The log of the story's engine stands in a disclosure, which is kept open or closed. */
export const ACTIVITY_HISTORY = "activity-history";

const KEY = "rerozoraRpLists";

export const keptLists = (): KeptLists =>
  Object.fromEntries(Object.entries(recordOf(keptWithEntry(KEY))).map(([list, view]) => [list, recordOf(view)]));

/** The entry that the browser has come back to may know the lists as they were long ago. */
export const keepLists = (lists: KeptLists): void => keepWithEntry(KEY, lists);

/** One list of the open story, under the name that its tool gives it. */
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
