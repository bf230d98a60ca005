/** What neither an update of the app nor newer data of the member's may interrupt: both wait until it is safe. */
export interface WorkGuard {
  /** Work has begun; the answer ends it. */
  begin(): () => void;
  markSaved(element: Element): void;
  isSafe(): boolean;
}

const FIELDS = 'input, textarea, [contenteditable="true"]';
/** Something is being saved, or a reply is being written. */
const AT_WORK = '[aria-busy="true"], .typing-slot, .creator-saving';

/** Whatever the member has typed counts as unsaved until somebody says otherwise. */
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
