import { parseJson, textsOf } from "../../kit/read";
import { reasonOf } from "../../kit/reason";
import type { RpChatApp } from "../app/app-types";
import { toast } from "../app/toast";
import { hasOnePane } from "../features/frame/panes";
import type { TypedWords } from "../features/frame/typed";
import type { RpData } from "../model/story-data";

/** What joins a mounted module with the story: fresh data in, its answers out as saves. */

/** What a story that logs its changes says of one. */
export type Noted = readonly [kind: string, before?: unknown, after?: unknown];

/**
 * Makes one change. Without a connection it is kept, and the module says so in place of "saved". What is refused after
 * the member has gone on to another screen is said there, and leaves no trace in the log.
 */
export async function changeStory(
  app: RpChatApp,
  noted: Noted,
  make: (data: RpData) => void,
): Promise<{ message?: string }> {
  const { model, root } = app;
  const module = root.querySelector("[data-module]");
  const makeAndNote = (data: RpData) => {
    make(data);
    model.log(...noted);
  };
  try {
    if ((await model.change(makeAndNote)) === "saved") return {};
    leaveOnceSaved(app);
    return { message: model.words.later };
  } catch (refusal) {
    if (module?.isConnected === false) toast(app, reasonOf(refusal, "This could not be saved. Please try again."));
    throw refusal;
  }
}

/** A module has no other way to hear that what it says of waiting changes is over. */
function leaveOnceSaved({ model, root }: RpChatApp): void {
  const stop = model.on(() => {
    if (model.isWaiting) return;
    stop();
    const notice = root.querySelector(".module-notice");
    if (notice?.querySelector("span")?.textContent !== model.words.later) return;
    notice.querySelector<HTMLElement>("[data-dismiss]")?.click();
  });
}

/** The same for a module whose own words, without a message, speak of a preview. */
export async function saveInStory(
  app: RpChatApp,
  noted: Noted,
  make: (data: RpData) => void,
): Promise<{ message: string }> {
  return { message: app.model.words.saved, ...(await changeStory(app, noted, make)) };
}

/** Has the story fill one category. What is only begun says so, since nothing new is there to be seen. */
export async function filledFromStory({ model }: RpChatApp, target: string): Promise<{ message: string }> {
  return { message: (await model.rebuild(target)).message };
}

/** Half-written editors of a module wait with the story's other typed words. */
export function typedWords({ model }: RpChatApp, module: string): TypedWords {
  const keyOf = (editor: string) => `${module}/${editor}`;
  return {
    read(editor) {
      const kept = model.data.formDrafts[keyOf(editor)] ?? {};
      return Object.fromEntries(Object.entries(kept).map(([name, values]) => [name, textsOf(parseJson(values))]));
    },
    keep(editor, typed) {
      const words = Object.entries(typed).map(([name, values]) => [name, JSON.stringify(values)]);
      if (words.length > 0) model.data.formDrafts[keyOf(editor)] = Object.fromEntries(words);
      else delete model.data.formDrafts[keyOf(editor)];
      model.persist();
    },
    saving(editor, isSaving) {
      if (isSaving) model.saving.add(keyOf(editor));
      else model.saving.delete(keyOf(editor));
    },
  };
}

/**
 * Keeps the address and the record that a module shows together. The record is named there where a screen has room
 * for it alone.
 */
export function recordInAddress({ navigate, state }: RpChatApp, route: string) {
  let named: string | null = null;
  return {
    /** The module has opened this record, or closed the one that was open. */
    onView(id: string | null): void {
      if (id === null) {
        if (state.route !== route) navigate(route);
      } else if (hasOnePane() || state.route !== route) navigate(`${route}/${encodeURIComponent(id)}`);
    },
    /** What the module is to show at this address. While the story goes on at the same one, an open editor stays. */
    shownAt(view: string): { shown?: string | null } {
      if (view === named) return {};
      named = view;
      return { shown: new URLSearchParams(`id=${view}`).get("id") || null };
    },
  };
}
