/** What a test can do to a call. */
export interface Effects {
  /** Wait this long before the work. */
  delay?: number;
  /** Do the work, but keep the answer back until it is released. */
  hold?: boolean;
  /** Hold the call before a step of the work, such as "reply". What was written until then is stored. */
  holdBefore?: string;
  /** Do no work and refuse. With status 200, the answer still contains the `error`. */
  refuse?: { status: number; error: string; code?: string };
  /** Do no work and answer as a broken gateway does: 502 and a page that is not JSON. */
  garble?: boolean;
  /** Cut the connection before the work, or after it, so that only the answer is lost. */
  drop?: "before" | "after";
  /** Fail at a step of the work, such as "reply". */
  breakAt?: string;
  /** Change the answer by paths such as "conversation.id". */
  set?: Record<string, unknown>;
  remove?: string[];
}

export interface Fault extends Effects {
  /** The call's name as the list of calls shows it, or its beginning. */
  call: string;
  /** A member's id or email, or the value of the caller's `x-local-client` header; absent = everyone. */
  member?: string;
  /** Affect all calls until cleared, and not only the next one. */
  lasting?: boolean;
}

interface Active {
  id: number;
  fault: Fault;
  isSpent: boolean;
  isReleased: boolean;
  held: (() => void)[];
}

export class Faults {
  private readonly active = new Map<number, Active>();
  private lastId = 0;

  add(fault: Fault): number {
    const id = ++this.lastId;
    this.active.set(id, { id, fault, isSpent: false, isReleased: false, held: [] });
    return id;
  }

  /** Also sends the answers that a cleared fault still holds, because nobody could release them later. */
  clear(id?: number): void {
    for (const known of id === undefined ? [...this.active.keys()] : [id]) {
      this.release(known);
      this.active.delete(known);
    }
  }

  /** How many answers this fault holds back right now. */
  holding(id: number): number {
    return this.active.get(id)?.held.length ?? 0;
  }

  release(id: number): void {
    const entry = this.active.get(id);
    if (!entry) return;
    entry.isReleased = true;
    for (const go of entry.held.splice(0)) go();
  }

  /** Returns the first fault for this call. A fault for a single call is then used up. */
  takeFor(call: string, callers: string[]): Interference {
    for (const entry of this.active.values()) {
      const { fault } = entry;
      if (entry.isSpent || !call.startsWith(fault.call)) continue;
      if (fault.member && !callers.includes(fault.member.toLowerCase())) continue;
      entry.isSpent = !fault.lasting;
      return { effects: fault, released: () => waitForRelease(entry) };
    }
    return { effects: {}, released: async () => {} };
  }
}

export interface Interference {
  effects: Effects;
  /** Resolves at once, unless the answer has to be held. */
  released(): Promise<void>;
}

function waitForRelease(entry: Active): Promise<void> {
  if (!entry.fault.hold || entry.isReleased) return Promise.resolve();
  return new Promise((release) => entry.held.push(release));
}

/** Changes the given fields of an answer. Missing fields that should be removed are ignored. */
export function changeFields(body: unknown, { set = {}, remove = [] }: Effects): unknown {
  const result = structuredClone(body);
  for (const [path, value] of Object.entries(set)) placeOf(result, path, true)?.put(value);
  for (const path of remove) placeOf(result, path, false)?.take();
  return result;
}

function placeOf(root: unknown, path: string, build: boolean) {
  const steps = path.split(".");
  const last = steps.pop() ?? "";
  let place = root;
  for (const step of steps) {
    if (typeof place !== "object" || place === null) return null;
    if (build && Reflect.get(place, step) === undefined) Reflect.set(place, step, {});
    place = Reflect.get(place, step);
  }
  if (typeof place !== "object" || place === null) return null;
  const holder = place;
  const take = () => (Array.isArray(holder) ? holder.splice(Number(last), 1) : Reflect.deleteProperty(holder, last));
  return { put: (value: unknown) => Reflect.set(holder, last, value), take };
}
