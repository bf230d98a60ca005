import { parseJson, textsOf } from "../../kit/read";
import { reasonOf } from "../../kit/reason";
import type { RpChatApp } from "../app/app-types";
import { toast } from "../app/toast";
import type { RpData } from "../model/story-data";
import type { EditorDrafts } from "../modules/frame/field-values";
import { hasOnePane } from "../modules/frame/panes";

/** What all modules need to work with the story: saving a change, keeping typed words, following the address. */

/** What the story's log says about a change: its kind, and the values before and after. */
export type LogEntry = readonly [kind: string, before?: unknown, after?: unknown];

/**
 * Makes one change of the story and notes it in the log. Without a connection, the change is kept on the device, and
 * the returned message says so. If the change is refused after the member has left the module, a toast tells them.
 */
export async function changeStory(
  app: RpChatApp,
  entry: LogEntry,
  make: (data: RpData) => void,
): Promise<{ message?: string }> {
  const { model, root } = app;
  const module = root.querySelector("[data-module]");
  const makeAndNote = (data: RpData) => {
    make(data);
    model.log(...entry);
  };
  try {
    if ((await model.change(makeAndNote)) === "saved") return {};
    closeNoticeOnceSaved(app);
    return { message: model.texts.later };
  } catch (refusal) {
    if (module?.isConnected === false) toast(app, reasonOf(refusal, "This could not be saved. Please try again."));
    throw refusal;
  }
}

/** Closes the module's notice about a pending change once it is saved. The module itself can't know when that is. */
function closeNoticeOnceSaved({ model, root }: RpChatApp): void {
  const stop = model.on(() => {
    if (model.isWaiting) return;
    stop();
    const notice = root.querySelector(".module-notice");
    if (notice?.querySelector("span")?.textContent !== model.texts.later) return;
    notice.querySelector<HTMLElement>("[data-dismiss]")?.click();
  });
}

/**
 * Like `changeStory`, but always returns a message. Without one, some modules would say that the change is only a
 * preview.
 */
export async function saveInStory(
  app: RpChatApp,
  entry: LogEntry,
  make: (data: RpData) => void,
): Promise<{ message: string }> {
  return { message: app.model.texts.saved, ...(await changeStory(app, entry, make)) };
}

/** Fills a category with what the story tells. The returned message also says if this has only begun. */
export async function autofill({ model }: RpChatApp, target: string): Promise<{ message: string }> {
  return { message: (await model.rebuild(target)).message };
}

/** Keeps what is typed in a module's editors with the other drafts of the story. */
export function editorDrafts({ model }: RpChatApp, module: string): EditorDrafts {
  const keyOf = (editor: string) => model.draftName?.(`${module}/${editor}`) ?? `${module}/${editor}`;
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
 * Keeps the address in line with the record that a module shows. On a small screen, where the record takes the place of
 * the list, it has an address of its own.
 */
export function recordInAddress({ navigate, state }: RpChatApp, route: string) {
  let lastView: string | null = null;
  return {
    /** The module has opened this record, or closed the one that was open. */
    onView(id: string | null): void {
      if (id === null) {
        if (state.route !== route) navigate(route);
      } else if (hasOnePane() || state.route !== route) navigate(`${route}/${encodeURIComponent(id)}`);
    },
    /** The record to show at this address. Nothing if the address hasn't changed, so that an open editor stays open. */
    shownAt(view: string): { shown?: string | null } {
      if (view === lastView) return {};
      lastView = view;
      return { shown: new URLSearchParams(`id=${view}`).get("id") || null };
    },
  };
}
