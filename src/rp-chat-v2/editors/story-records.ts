/** Replaces the record with the same id, or adds this one at the end. */
export function putRecord<Row extends { id: string }>(rows: Row[], record: Row): void {
  const place = rows.findIndex(({ id }) => id === record.id);
  if (place < 0) rows.push(record);
  else rows[place] = record;
}

export function dropRecord(rows: { id: string }[], id: string): void {
  const place = rows.findIndex((row) => row.id === id);
  if (place >= 0) rows.splice(place, 1);
}
