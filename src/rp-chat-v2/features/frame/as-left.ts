import { type Fields, isRecord, recordOf } from "../../../kit/read";

/** Where what a list shows waits until the list is opened again. */
export interface ListView {
  read(): Fields;
  keep(view: Fields): void;
}

/**
 * Shows a list as it was left: `names` are what the member has chosen there. Returns a function that notes it, to be
 * called after each drawing.
 */
export function asLeft<State extends object>(
  state: State,
  names: readonly (keyof State & string)[],
  kept: ListView | undefined,
): () => void {
  if (!kept) return () => {};
  const view = () => Object.fromEntries(names.map((name) => [name, state[name]]));
  Object.assign(state, again(kept.read(), view()));
  let noted = "";
  return () => {
    const now = JSON.stringify(view());
    // The first drawing shows it as it was.
    if (noted && now !== noted) kept.keep(view());
    noted = now;
  };
}

/** Only what is of the same kind is taken up: an earlier version of the site may have written it. */
const again = (kept: Fields, now: Fields): Fields =>
  Object.fromEntries(
    Object.entries(now).map(([name, value]) => {
      const before = kept[name];
      if (isRecord(value)) return [name, again(recordOf(before), value)];
      return [name, typeof before === typeof value ? before : value];
    }),
  );
