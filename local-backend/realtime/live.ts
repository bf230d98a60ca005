/*
 * Keeps the WebSocket connections of open pages and passes database changes on to them. Each
 * connection has a listener, which holds its latest token and joined channels; incoming messages
 * update it, and each change goes through all listeners. A change with a topic is sent as a bare
 * signal to the channel of that name. A row change is first matched against the watched tables,
 * then read again as the listener's member before it is sent. Closing ends the sockets and also
 * stops listening to the database.
 */
import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import { type WebSocket, WebSocketServer } from "ws";
import { visitByToken } from "../auth/sessions";
import type { Database, RowChange } from "../database/database";
import { record, text } from "../input";
import { asMember } from "../tables/as-member";
import { columnName } from "../tables/query";
import { type JoinedChannel, matchesWatch, readWatchedTables } from "./channels";

/** Sends changed rows to open pages. Each page gets only those that its member may read. */
export interface Live {
  upgrade(request: IncomingMessage, socket: Duplex, head: Buffer): void;
  close(): Promise<void>;
}

interface Listener {
  socket: WebSocket;
  token: string | null;
  joined: Map<string, JoinedChannel>;
}

export async function openLive(database: Database): Promise<Live> {
  const server = new WebSocketServer({ noServer: true });
  const listeners = new Set<Listener>();
  // The row changes aren't awaited, so a slow read for one page doesn't hold up the others, and a
  // failed one is only logged.
  const stop = await database.onChange((change) => {
    for (const listener of listeners) {
      if ("topic" in change) broadcast(listener, change.topic);
      else void sendChange(database, listener, change).catch(console.error);
    }
  });

  server.on("connection", (socket) => {
    const listener: Listener = { socket, token: null, joined: new Map() };
    listeners.add(listener);
    socket.on("close", () => listeners.delete(listener));
    socket.on("message", (data, isBinary) => {
      if (!isBinary) handleMessage(listener, String(data));
    });
  });

  return {
    upgrade: (request, socket, head) =>
      server.handleUpgrade(request, socket, head, (opened) => server.emit("connection", opened, request)),
    async close() {
      for (const { socket } of listeners) socket.terminate();
      server.close();
      await stop();
    },
  };
}

function handleMessage(listener: Listener, message: string): void {
  let parts: unknown;
  try {
    parts = JSON.parse(message);
  } catch {
    return;
  }
  if (!Array.isArray(parts)) return;
  // Messages are arrays of five parts in this order, in both directions. A reply repeats the ref
  // of its request, so that the page can match the two; messages that the server sends by itself
  // have null there.
  const [joinRef, ref, topic, event, given] = parts;
  const payload = record(given);
  const reply = (response: unknown) =>
    listener.socket.send(JSON.stringify([joinRef, ref, topic, "phx_reply", { status: "ok", response }]));
  // A message of any event may bring a token. It replaces the earlier one for the whole
  // connection, not just for its topic.
  if (text(payload.access_token)) listener.token = text(payload.access_token);
  if (event === "phx_join") {
    const wanted = readWatchedTables(payload);
    // Joining a topic again replaces its earlier channel. The ids in the reply are the ones that
    // sendChange later names, which tells the page which of its watches a change belongs to.
    listener.joined.set(String(topic), { topic: String(topic), joinRef, wanted });
    reply({ postgres_changes: wanted });
    const subscribed = { extension: "postgres_changes", status: "ok", message: "Subscribed to PostgreSQL" };
    if (wanted.length > 0) listener.socket.send(JSON.stringify([joinRef, null, topic, "system", subscribed]));
  } else {
    if (event === "phx_leave") listener.joined.delete(String(topic));
    // Events that need no work here also get an "ok".
    reply({});
  }
}

function broadcast({ socket, joined }: Listener, name: string): void {
  // The database gives the bare name, while channels are stored under the page's topic with this
  // prefix.
  const topic = `realtime:${name}`;
  const channel = joined.get(topic);
  const payload = { type: "broadcast", event: "changed", payload: {} };
  if (channel) socket.send(JSON.stringify([channel.joinRef, null, topic, "broadcast", payload]));
}

async function sendChange(database: Database, { socket, token, joined }: Listener, change: RowChange): Promise<void> {
  // A channel gets one message for a change, even if several of its watches match: their ids are
  // sent together. If no channel is concerned, the function ends before it reads the database.
  const concerned = [...joined.values()].flatMap((channel) => {
    const ids = channel.wanted.filter((wanted) => matchesWatch(wanted, change)).map(({ id }) => id);
    return ids.length > 0 ? [{ channel, ids }] : [];
  });
  if (concerned.length === 0) return;
  // A deleted row can no longer be read, so its key takes its place.
  const row = change.type === "DELETE" ? change.key : await rowFor(database, token, change);
  if (!row) return;
  // An INSERT carries only record, a DELETE only old_record, and an UPDATE both. old_record holds
  // just the key, not the earlier values.
  const data = {
    schema: "public",
    table: change.table,
    type: change.type,
    commit_timestamp: new Date().toISOString(),
    columns: Object.keys(row).map((name) => ({ name, type: "text" })),
    errors: null,
    ...(change.type !== "DELETE" && { record: row }),
    ...(change.type !== "INSERT" && { old_record: change.key }),
  };
  for (const { channel, ids } of concerned) {
    socket.send(JSON.stringify([channel.joinRef, null, channel.topic, "postgres_changes", { ids, data }]));
  }
}

/** The row as this member can read it; undefined if they can't, or if it has been deleted. */
async function rowFor(
  database: Database,
  token: string | null,
  { table, key }: RowChange,
): Promise<Record<string, unknown> | undefined> {
  const now = new Date();
  // The token is looked up for each change, in a transaction without a member. The row needs a
  // second transaction, because that one must run with the id found here.
  const { member } = await database.transaction({ now, memberId: null }, (sql) => visitByToken(sql, token));
  if (!member) return undefined;
  return database.transaction({ now, memberId: member.id }, (sql) =>
    asMember(sql, async () => {
      // A key of two columns gives two conditions, on $1 and $2. Object.keys and Object.values go
      // through the key in the same order, so each number meets its own value.
      const where = Object.keys(key).map((name, at) => `${columnName(name)} = $${at + 1}`);
      const found = await sql.row<{ row: Record<string, unknown> }>(
        `select to_json(t) as row from ${columnName(table)} t where ${where.join(" and ")}`,
        Object.values(key),
      );
      return found?.row;
    }),
  );
}
