import type { LiveParts } from "../../backend/transport/live-parts";

/** A table whose changes are heard. */
export interface Watched {
  table: string;
  filter?: string;
}

interface Listener {
  hear(change: unknown): void;
  /** The service has begun to listen: what came just before, nobody has told. */
  begun(): void;
}

/**
 * Whoever listens under the same name shares one channel: a screen that is drawn anew begins before the old one has
 * ended, and a name that is still being left can't be joined again.
 */
export function sharedChannels(client: Pick<LiveParts, "channel" | "removeChannel">) {
  const open = new Map<string, { listeners: Set<Listener>; end: () => void }>();
  const leaving = new Map<string, Promise<unknown>>();

  function join(name: string, places: readonly Watched[], { hear, begun }: Listener): () => void {
    let channel: ReturnType<LiveParts["channel"]> | undefined;
    let hasEnded = false;
    const begin = () => {
      if (hasEnded) return;
      channel = client.channel(name);
      channel.on("system", {}, ({ status }) => status === "ok" && begun());
      for (const place of places) channel.on("postgres_changes", { event: "*", schema: "public", ...place }, hear);
      channel.subscribe();
    };
    const left = leaving.get(name);
    if (left) void left.then(begin);
    else begin();
    return () => {
      hasEnded = true;
      if (!channel) return;
      const gone = client.removeChannel(channel).catch(() => {});
      leaving.set(name, gone);
      void gone.then(() => leaving.get(name) === gone && leaving.delete(name));
    };
  }

  return (name: string, places: readonly Watched[], hear: Listener["hear"], begun = () => {}): (() => void) => {
    const listener = { hear, begun };
    let shared = open.get(name);
    if (!shared) {
      const listeners = new Set([listener]);
      const end = join(name, places, {
        hear(change) {
          for (const each of [...listeners]) each.hear(change);
        },
        begun() {
          for (const each of [...listeners]) each.begun();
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
