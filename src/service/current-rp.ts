import { readRp, type StoredRp } from "./playing";
import type { Service } from "./service";
import { listRps } from "./stories";

/** In milliseconds. An RP that loads faster than this is taken to be current. */
const SLOW = 1_000;
const TRIES = 3;

/**
 * Reads the current state of an RP before one of its documents is saved. Documents are stored whole, so a change has to
 * be made to the newest version. A long RP loads slowly, and another device may save something in the meantime. The
 * short list of RPs shows whether that has happened.
 */
export async function readCurrentRp(service: Service, rpId: string, now = () => performance.now()): Promise<StoredRp> {
  for (let tries = 1; ; tries += 1) {
    const asked = now();
    const stored = await readRp(service, rpId);
    if (tries === TRIES || now() - asked < SLOW) return stored;
    const listed = (await listRps(service)).find(({ id }) => id === rpId);
    if (!listed || listed.updatedAt === stored.conversation.updated_at) return stored;
  }
}
