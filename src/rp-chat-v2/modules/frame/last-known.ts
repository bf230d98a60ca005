/**
 * Returns a function that finds the record of an open editor as it is now. If another device has deleted it, the
 * function returns what was last known, so that the editor and the text in it stay.
 */
export function lastKnown<Row>(opened: Row, find: (last: Row) => Row | null | undefined): () => Row {
  let last = opened;
  return () => {
    last = find(last) ?? last;
    return last;
  };
}
