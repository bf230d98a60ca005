/*
 * Turns the text of a control into a call of the action it names. The tools' own actions are asked
 * first, then one table joined from the navigation below, the turn actions and the message
 * actions.
 */
import { pageAddress } from "../../kit/address";
import { findPublished } from "../../kit/publish";
import { MESSAGE_ACTIONS } from "../message-menu/message-menu";
import { closeDialog } from "./app-dialog";
import type { RpChatApp } from "./app-types";
import type { Action, Actions } from "./tool";

const NAVIGATION: Actions = {
  options: ({ navigate }) => navigate("control"),
  back: ({ navigate, state, tools }) => navigate(tools.parent(state.route)),
  "return-chat": ({ navigate }) => navigate("chat"),
  "leave-chat"() {
    // Looked up at each click, so a function that is published after this module has loaded still
    // counts.
    const leave = findPublished("rerozoraExitRP");
    if (leave) leave();
    else location.assign(pageAddress("rps"));
  },
  "close-dialog": closeDialog,
  filter({ state, render }, [filter]) {
    state.filter = filter;
    render();
  },
  write: ({ root }) => root.querySelector<HTMLElement>("#message-input")?.focus(),
};

export type ActionRunner = (action: string, control: HTMLElement | null) => Promise<void>;

/** Runs the action that a control names as `name:first:rest`. Only `rest` may contain colons. */
export function actionRunner(app: RpChatApp, turnActions: Actions): ActionRunner {
  // Later spreads win, so a message action replaces a turn or navigation action of the same name.
  const own = new Map(Object.entries({ ...NAVIGATION, ...turnActions, ...MESSAGE_ACTIONS }));
  return async (text, control) => {
    // `a:b:c:d` gives the name `a`, the first argument `b` and the rest `c:d`. Missing parts
    // become empty texts.
    const [name = "", first = "", ...rest] = text.split(":");
    const run: Action | undefined = app.tools.action(name) ?? own.get(name);
    // Inside an async function this throw reaches the caller as a rejected promise.
    if (!run)
      throw new Error(
        app.model.isLocal ? "This action is unavailable in the current preview state." : "You can’t do that here.",
      );
    await run(app, [first, rest.join(":")], control);
  };
}
