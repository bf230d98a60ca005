import { readFromHistory, storeInHistory } from "../../kit/kept-view";
import { type Fields, recordOf } from "../../kit/read";
import type { ListView } from "../modules/frame/list-view";

/**
 * What members have set in the story's lists: searches, filters, the page. It is kept with the entry of the browser's
 * history, and so is still there after a visit to the chat, Back or a reload. A newly opened story begins without any.
 */
export type ListViews = Readonly<Record<string, Fields>>;

/** The name under which the app remembers whether the log of the story engine is unfolded. */
export const ACTIVITY_HISTORY = "activity-history";

const KEY = "rerozoraRpLists";

export const readListViews = (): ListViews =>
  Object.fromEntries(Object.entries(recordOf(readFromHistory(KEY))).map(([list, view]) => [list, recordOf(view)]));

/** Also called after Back, since that entry of the history may hold an older state of the lists. */
export const saveListViews = (lists: ListViews): void => storeInHistory(KEY, lists);

/** The kept settings of one list in the open story, under the name that its tool gives it. */
export function listView(
  { state, model }: { state: { lists: ListViews }; model: { activeId: string } },
  name: string,
): ListView {
  const key = `${model.activeId}/${name}`;
  return {
    read: () => state.lists[key] ?? {},
    keep(view) {
      state.lists = { ...state.lists, [key]: view };
      saveListViews(state.lists);
    },
  };
}
