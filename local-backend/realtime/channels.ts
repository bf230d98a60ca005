import { type Fields, isRecord, record, text } from "../input";

/** One browser's joined channel, in the terms of the client library. */
export interface JoinedChannel {
  topic: string;
  joinRef: unknown;
  /** The changes of tables that it wants to get. */
  wanted: readonly WatchedTable[];
}

export interface WatchedTable extends Fields {
  id: number;
  event: string;
  table: string;
  /** `thread_id=eq.…` */
  filter?: string;
}

let nextId = 1;

export const readWatchedTables = (payload: Fields): WatchedTable[] => {
  const list = record(payload.config).postgres_changes;
  return (Array.isArray(list) ? list.filter(isRecord) : []).map((each) => {
    nextId += 1;
    return { ...each, id: nextId, event: text(each.event), table: text(each.table) };
  });
};

export function matchesWatch(
  { event, table, filter }: WatchedTable,
  change: { table: string; type: string; key: Fields },
): boolean {
  if (table !== change.table || (event !== "*" && event !== change.type)) return false;
  const [, column = "", value] = /^([a-z_]+)=eq\.(.*)$/.exec(filter ?? "") ?? [];
  return value === undefined || change.key[column] === value;
}
