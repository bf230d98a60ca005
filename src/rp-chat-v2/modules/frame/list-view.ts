import { type Fields, isRecord, recordOf } from "../../../kit/read";

/** Keeps what the member has chosen in a list, for example its search and its page, until the list is opened again. */
export interface ListView {
  read(): Fields;
  keep(view: Fields): void;
}

/**
 * Shows a list as the member left it. `names` are the parts of its state that are kept. Call the returned function
 * after each drawing: it stores what has changed.
 */
export function restoreListView<State extends object>(
  state: State,
  names: readonly (keyof State & string)[],
  kept: ListView | undefined,
): () => void {
  if (!kept) return () => {};
  const view = () => Object.fromEntries(names.map((name) => [name, state[name]]));
  Object.assign(state, sameTypes(kept.read(), view()));
  let lastView = "";
  return () => {
    const now = JSON.stringify(view());
    // The first drawing shows the list as it was left, so there is nothing to store.
    if (lastView && now !== lastView) kept.keep(view());
    lastView = now;
  };
}

/** Only takes values of the same type: an earlier version of the site may have stored them. */
const sameTypes = (kept: Fields, now: Fields): Fields =>
  Object.fromEntries(
    Object.entries(now).map(([name, value]) => {
      const before = kept[name];
      if (isRecord(value)) return [name, sameTypes(recordOf(before), value)];
      return [name, typeof before === typeof value ? before : value];
    }),
  );
