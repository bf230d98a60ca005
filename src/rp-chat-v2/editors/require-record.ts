/** The record with this id. Fails if it has been deleted since its screen was drawn. */
export function requireRecord<Row extends { id: string }>(rows: readonly Row[], id: string): Row {
  const row = rows.find((each) => each.id === id);
  if (!row) throw new Error("This entry is no longer part of the story.");
  return row;
}
