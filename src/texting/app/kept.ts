import { currentMemberId } from "../../backend/client";

/**
 * Words that the service doesn't have yet. They live as long as the page, for the member who wrote them, whatever
 * is shown meanwhile.
 */
const kept = new Map<string, unknown>();
let owner: string | null = null;

function ofThisMember(): Map<string, unknown> {
  const member = currentMemberId();
  if (member !== owner) kept.clear();
  owner = member;
  return kept;
}

/** What is kept under this name, made at its first use. */
export function keptHere<Value>(name: string, make: () => Value): Value {
  const words = ofThisMember();
  if (!words.has(name)) words.set(name, make());
  return words.get(name) as Value;
}

export const forget = (name: string): void => void ofThisMember().delete(name);
