import { currentMemberId } from "../../backend/client";

/**
 * What the member has typed or chosen on the texting screens. It is kept until the page is closed or another member
 * signs in.
 */
const kept = new Map<string, unknown>();
let owner: string | null = null;

function ofThisMember(): Map<string, unknown> {
  const member = currentMemberId();
  if (member !== owner) kept.clear();
  owner = member;
  return kept;
}

/** Returns what is kept under this name. `make` creates it at the first use. */
export function pageState<Value>(name: string, make: () => Value): Value {
  const values = ofThisMember();
  if (!values.has(name)) values.set(name, make());
  return values.get(name) as Value;
}

export const forgetPageState = (name: string): void => void ofThisMember().delete(name);
