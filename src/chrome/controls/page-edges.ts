/**
 * The controls in a page's headers or footers that have no `data-control`. Only these may be recognised by their words:
 * in cards, lists, headings and text, the same words may be a name or a title that a member has written.
 */
export const unnamedControls = (edge: "header" | "footer"): HTMLElement[] =>
  Array.from(document.querySelectorAll<HTMLElement>(`${edge} :is(button, a):not([data-control], ${NOT_THE_PAGES})`));

/** Dialogs and the sections of a screen have a Back and an Edit of their own. */
const NOT_THE_PAGES =
  ":is(article, li, section, nav, h1, h2, h3, h4, p, dialog, [aria-modal=true]) *, [data-back], [data-edit]";
