import { currentMemberId } from "../backend/client";
import { installation } from "../backend/frontend-config";
import { partner } from "../kit/publish";
import { pause, setUpAt, whenPageIsSetUp, withTimeout } from "../kit/wait";

const MEMBER_IS_KNOWN_WITHIN = 8000;
/** Since the page was set up: on a slow line its host comes as late as its own scripts. */
const HOST_CONNECTS_WITHIN = 8000;

/**
 * A page that has just been opened is connected to nobody yet. Who is signed in is known a moment later, and a host
 * connects them after that: only then may a page say that they aren't.
 */
export async function hostsTurn(): Promise<void> {
  await new Promise<void>(whenPageIsSetUp);
  const ready = partner("RerozoraBackend")?.ready.catch(() => null);
  await withTimeout(Promise.resolve(ready), MEMBER_IS_KNOWN_WITHIN, () => null);
  const left = setUpAt() + HOST_CONNECTS_WITHIN - performance.now();
  if (installation().socialHost === true && currentMemberId() && left > 0) await pause(left);
}
