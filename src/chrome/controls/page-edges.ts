/**
 * The controls in the heads or feet of a page that don't say what they are (`data-control`). Only there may words tell
 * it: the names, titles and links that members and editors write stand in cards, lists, headings and running text.
 */
export const unnamedControls = (edge: "header" | "footer"): HTMLElement[] =>
  Array.from(document.querySelectorAll<HTMLElement>(`${edge} :is(button, a):not([data-control], ${NOT_THE_PAGES})`));

/** Dialogs and the modules of a screen have a Back and an Edit of their own. */
const NOT_THE_PAGES =
  ":is(article, li, section, nav, h1, h2, h3, h4, p, dialog, [aria-modal=true]) *, [data-back], [data-edit]";
