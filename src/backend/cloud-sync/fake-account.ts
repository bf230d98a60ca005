import type { Fields } from "../../kit/read";

/** A server for tests. Like the real one, it refuses to change a value if the device hasn't seen the latest copy. */
export function fakeAccount() {
  const rows = new Map<string, { value: string; updated_at: string }>();
  const calls: string[] = [];
  let clock = 0;
  return {
    rows,
    calls,
    /** Runs after the work is done and before the answer arrives. */
    beforeAnswer: (_action: string) => {},
    put: (key: string, value: string) => rows.set(key, { value, updated_at: `t${++clock}` }),
    async edge(_name: string, action: string | null, { key, value, base_updated_at }: Fields = {}): Promise<unknown> {
      const name = String(key);
      if (action === "pull") {
        this.beforeAnswer("pull");
        return { items: [...rows].map(([each, row]) => ({ key: each, ...row })) };
      }
      calls.push(`${action} ${name}`);
      if ((rows.get(name)?.updated_at ?? null) !== base_updated_at)
        throw new Error("CONFLICT: a newer copy is stored.");
      if (action === "push") this.put(name, String(value));
      else rows.delete(name);
      this.beforeAnswer(String(action));
      return { updated_at: rows.get(name)?.updated_at };
    },
  };
}
