/**
 * The record that an editor is about, as it is by now. Once another device has removed it, it stays as it last was, and
 * so do the words that are being written about it.
 */
export function lastKnown<Row>(opened: Row, find: (last: Row) => Row | null | undefined): () => Row {
  let last = opened;
  return () => {
    last = find(last) ?? last;
    return last;
  };
}
