import { draw, html, type Markup } from "../kit/html";
import type { DialogSubmit, RpChatApp } from "./app-types";
import { btn, icon } from "./ui-components";

/** Where the focus was when the first of a row of dialogs opened. Its element may have been redrawn since. */
interface FocusBefore {
  element: HTMLElement;
  again: string | null;
}
const focusBefore = new WeakMap<HTMLElement, FocusBefore>();

const dialogOf = ({ root }: RpChatApp): HTMLDialogElement | null => root.querySelector<HTMLDialogElement>("dialog");

/**
 * The app's one dialog: a second call replaces what the first one shows. The body stands in a form; submitting it
 * hands the named fields to `submit`, with the submit buttons held while it runs. `submit` closes the dialog itself.
 */
export function openAppDialog(app: RpChatApp, title: string, body: Markup, submit?: DialogSubmit): void {
  const dialog = dialogOf(app);
  if (!dialog) return;
  if (!dialog.open) rememberFocus(app);
  draw(
    dialog,
    html`<form id="dialog-form"><div class="dialog-heading"><h2>${title}</h2>${btn("close-dialog", icon("close"), "icon-button", { "aria-label": "Close dialog" })}</div>${body}</form>`,
  );
  app.state.dialog = submit ?? null;
  if (!dialog.open) dialog.showModal();
  const first =
    dialog.querySelector<HTMLElement>(":is(input, textarea, select):not([hidden], [type=hidden])") ??
    dialog.querySelector<HTMLElement>('button:not([data-action="close-dialog"])') ??
    dialog.querySelector<HTMLElement>("button");
  first?.focus();
}

export function closeDialog(app: RpChatApp): void {
  const dialog = dialogOf(app);
  if (dialog?.open) dialog.close();
  dialogClosed(app);
}

/** After the dialog has closed by itself, for example by Escape. */
export function dialogClosed(app: RpChatApp): void {
  app.state.dialog = null;
  const before = focusBefore.get(app.root);
  focusBefore.delete(app.root);
  if (!before) return;
  const { element, again } = before;
  (element.isConnected ? element : again ? app.root.querySelector<HTMLElement>(again) : null)?.focus();
}

/** Asks before something that can't be undone. The dialog closes first; what `confirmed` fails with becomes a toast. */
export function confirmFirst(
  app: RpChatApp,
  title: string,
  text: string,
  confirmed: () => void | Promise<void>,
  label = "Confirm",
): void {
  openAppDialog(
    app,
    title,
    html`<p>${text}</p><div class="dialog-actions">${btn("close-dialog", "Cancel")}<button type="submit" class="btn danger">${label}</button></div>`,
    async () => {
      closeDialog(app);
      await confirmed();
    },
  );
}

function rememberFocus({ root }: RpChatApp): void {
  const element = document.activeElement;
  if (!(element instanceof HTMLElement) || !root.contains(element)) return;
  focusBefore.set(root, { element, again: selectorOf(element) });
}

/** How to find the same control after a redraw. */
function selectorOf(element: HTMLElement): string | null {
  const { mid, action, route } = element.dataset;
  if (element.id) return `#${CSS.escape(element.id)}`;
  if (mid) return `[data-mid="${CSS.escape(mid)}"]`;
  if (action) return `[data-action="${CSS.escape(action)}"]`;
  return route ? `[data-route="${CSS.escape(route)}"]` : null;
}
