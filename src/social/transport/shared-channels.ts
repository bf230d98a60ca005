import type { LiveParts } from "../../backend/transport/live-parts";

/** A table to watch, or only its rows that match `filter`. */
export interface WatchedTable {
  table: string;
  filter?: string;
}

interface Listener {
  changed(change: unknown): void;
  /** The service watches the tables from now on. Changes from just before were not reported. */
  joined(): void;
}

/**
 * Listeners with the same name share one channel. A screen that is drawn again starts to listen before the old one has
 * stopped, and a channel can't be joined again while it is being left.
 */
export function sharedChannels(client: Pick<LiveParts, "channel" | "removeChannel">) {
  const open = new Map<string, { listeners: Set<Listener>; end: () => void }>();
  const leaving = new Map<string, Promise<unknown>>();

  function join(name: string, tables: readonly WatchedTable[], { changed, joined }: Listener): () => void {
    let channel: ReturnType<LiveParts["channel"]> | undefined;
    let hasEnded = false;
    const begin = () => {
      if (hasEnded) return;
      channel = client.channel(name);
      channel.on("system", {}, ({ status }) => status === "ok" && joined());
      for (const table of tables) channel.on("postgres_changes", { event: "*", schema: "public", ...table }, changed);
      channel.subscribe();
    };
    const left = leaving.get(name);
    if (left) void left.then(begin);
    else begin();
    return () => {
      hasEnded = true;
      if (!channel) return;
      const removal = client.removeChannel(channel).catch(() => {});
      leaving.set(name, removal);
      void removal.then(() => leaving.get(name) === removal && leaving.delete(name));
    };
  }

  return (
    name: string,
    tables: readonly WatchedTable[],
    changed: Listener["changed"],
    joined = () => {},
  ): (() => void) => {
    const listener = { changed, joined };
    let shared = open.get(name);
    if (!shared) {
      const listeners = new Set([listener]);
      const end = join(name, tables, {
        changed(change) {
          for (const each of [...listeners]) each.changed(change);
        },
        joined() {
          for (const each of [...listeners]) each.joined();
        },
      });
      shared = { listeners, end };
      open.set(name, shared);
    }
    const { listeners, end } = shared;
    listeners.add(listener);
    return () => {
      if (!listeners.delete(listener) || listeners.size > 0) return;
      open.delete(name);
      end();
    };
  };
}
