import { readRp, type StoredRp } from "./playing";
import type { Service } from "./service";
import { listRps } from "./stories";

/** In milliseconds. What arrived sooner is taken as it is. */
const SLOW = 1_000;
const TRIES = 3;

/**
 * The RP as it is now, for whoever is about to write a document of it. These are stored whole, so a change is laid over
 * what stands there by then. A long RP takes its time on a slow line, and another device may have saved something
 * meanwhile: the short list of RPs tells.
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
