/** One page of a list. The number is brought into range, so that a list that became shorter shows its last page. */
export interface Page<Row> {
  rows: readonly Row[];
  page: number;
  pages: number;
  total: number;
  /** Places of the first and the last row shown, counted from 1; both 0 in an empty list. */
  first: number;
  last: number;
}

export function paginate<Row>(rows: readonly Row[], wanted: number, size: number): Page<Row> {
  const pages = Math.max(1, Math.ceil(rows.length / size));
  const page = Math.min(Math.max(1, wanted), pages);
  const start = (page - 1) * size;
  const shown = rows.slice(start, start + size);
  return {
    rows: shown,
    page,
    pages,
    total: rows.length,
    first: shown.length ? start + 1 : 0,
    last: start + shown.length,
  };
}
