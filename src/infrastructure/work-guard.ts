/**
 * Knows whether the page can reload without interrupting the member's work. Updates of the app and newer data from
 * other devices wait until it can.
 */
export interface WorkGuard {
  /** Marks the beginning of some work. Call the returned function at its end. */
  begin(): () => void;
  markSaved(element: Element): void;
  isSafe(): boolean;
}

const FIELDS = 'input, textarea, [contenteditable="true"]';
/** Something is being saved, or a reply is being written. */
const AT_WORK = '[aria-busy="true"], .typing-slot, .creator-saving';

/** Everything that the member types counts as unsaved until `markSaved` is called for its field. */
export function workGuard(page: Document): WorkGuard {
  const open = new Set<symbol>();
  const edited = new Set<Element>();
  page.addEventListener(
    "input",
    ({ target }) => {
      if (target instanceof Element && target.matches(FIELDS)) edited.add(target);
    },
    true,
  );
  return {
    begin() {
      const work = Symbol("work");
      open.add(work);
      return () => void open.delete(work);
    },
    markSaved: (element) => void edited.delete(element),
    isSafe: () =>
      open.size === 0 &&
      edited.size === 0 &&
      page.querySelector(AT_WORK) === null &&
      page.activeElement?.matches(FIELDS) !== true,
  };
}
