import { type Fields, recordOf, textOf } from "../../kit/read";

/**
 * A service with one RP, for tests.
 *
 * - `trouble` lets the next call of a name fail: before its work, after it, or with an answer that doesn't confirm it.
 *   With the name "reply", a message is stored but gets no reply.
 * - `refuse` lets the next call of a name be refused.
 * - `hold` makes all calls wait until the returned function is called.
 *
 * Like the real service, it returns a thousand memories at most.
 */
export function fakeService(state: Record<string, Fields> = {}, messages: Fields[] = []) {
  const conversation: Fields = { title: "Skerry", persona_id: "p1" };
  const stored = { conversation, messages, memories: [] as Fields[], state };
  const calls: string[] = [];
  const trouble = new Map<string, "before" | "after" | "unconfirmed">();
  const refused = new Set<string>();
  let held: Promise<void> | null = null;
  const work: Record<string, (input: Fields) => unknown> = {
    get_rp_bundle: () => structuredClone({ ...stored, memories: stored.memories.slice(0, 1000) }),
    update_rp: ({ patch }) => void Object.assign(stored.conversation, patch),
    save_state({ doc_type, payload }) {
      stored.state[textOf(doc_type)] = recordOf(payload);
      return { ok: true };
    },
    add_memory({ memory }) {
      const id = crypto.randomUUID();
      stored.memories.push({ ...recordOf(memory), id });
      return { id };
    },
    update_memory({ id, patch }) {
      const memory = stored.memories.find((row) => row.id === id);
      if (!memory) throw Object.assign(new Error("This item is not available."), { status: 404 });
      Object.assign(memory, patch);
      return { id };
    },
    delete_memory({ id }) {
      stored.memories = stored.memories.filter((row) => row.id !== id);
    },
    /** Completes a request that is repeated, and stores nothing twice. */
    generate({ rp_id, client_request_id, content, continue_without_user }) {
      const storedMessage = (role: string, text: unknown) => {
        const known = stored.messages.find((row) => row.client_request_id === client_request_id && row.role === role);
        const row = known ?? {
          id: crypto.randomUUID(),
          rp_id,
          user_id: "member",
          role,
          content: text,
          client_request_id,
        };
        if (!known) stored.messages.push(row);
        return row;
      };
      const user_message = continue_without_user ? undefined : storedMessage("user", content);
      if (trouble.delete("reply")) throw new TypeError("Failed to fetch");
      return { user_message, message: storedMessage("assistant", "So it went.") };
    },
  };
  const edge = async (_name: string, action: string | null, input: Fields = {}): Promise<unknown> => {
    const name = textOf(action);
    calls.push([name, input.doc_type].filter(Boolean).join(" "));
    if (held) await held;
    if (refused.delete(name)) throw Object.assign(new Error("Not now."), { status: 409 });
    const when = trouble.get(name);
    trouble.delete(name);
    if (when === "before") throw new TypeError("Failed to fetch");
    if (when === "unconfirmed") return {};
    const answer = work[name]?.(structuredClone(input));
    if (when === "after") throw new TypeError("Failed to fetch");
    return answer;
  };
  return {
    stored,
    calls,
    trouble,
    refuse: (name: string) => refused.add(name),
    hold(): () => void {
      let release = () => {};
      held = new Promise((done) => {
        release = done;
      });
      return () => {
        held = null;
        release();
      };
    },
    edge,
    titles: () => stored.memories.map(({ title }) => title),
  };
}
