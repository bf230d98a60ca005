import { reasonOf } from "../../kit/reason";
import { clearClosedDialog, closeDialog, dialogOf } from "./app-dialog";
import type { RpChatApp } from "./app-types";
import { isInModule } from "./modules";
import type { ActionRunner } from "./run-action";
import { toast } from "./toast";

/** Handles clicks below the root: a control leads to a route (`data-route`) or runs an action (`data-action`). */
export function listenForControls(app: RpChatApp, run: ActionRunner, signal: AbortSignal): void {
  const { root, model, state, navigate } = app;

  async function follow(route: string): Promise<void> {
    closeDialog(app);
    if (!route.startsWith("open/")) return navigate(route);
    await model.open(route.slice("open/".length));
    // The scroll position belongs to the previous story.
    state.chatScroll = null;
    navigate("chat");
  }

  async function handleClick(target: Element, isFromModule: boolean): Promise<void> {
    const route = target.closest<HTMLElement>("[data-route]")?.dataset.route;
    if (route !== undefined) return follow(route);
    if (isFromModule) return;
    const control = target.closest<HTMLElement>("[data-action]");
    if (control && !control.matches(":disabled")) await run(control.dataset.action ?? "", control);
  }

  root.addEventListener(
    "click",
    (event) => {
      const { target } = event;
      if (!(target instanceof Element)) return;
      if (isBesideMenu(event, target)) {
        closeDialog(app);
        return;
      }
      if (target.closest("[data-route]")) event.preventDefault();
      handleClick(target, isInModule(event)).catch((failure: unknown) =>
        toast(app, reasonOf(failure, "Something went wrong. Please try again.")),
      );
    },
    { signal },
  );
  // Escape closes the dialog without a click. This event comes late, so a dialog that has opened since is left open.
  root.addEventListener(
    "close",
    ({ target }) => {
      if (target === dialogOf(app) && !dialogOf(app)?.open) clearClosedDialog(app);
    },
    { signal, capture: true },
  );
}

/** Whether a click hit the backdrop of an open menu: the browser reports it as a click on the dialog itself. */
function isBesideMenu({ clientX, clientY }: MouseEvent, target: Element): boolean {
  if (!target.matches("dialog.message-options-popup")) return false;
  const { left, right, top, bottom } = target.getBoundingClientRect();
  return clientX < left || clientX > right || clientY < top || clientY > bottom;
}
