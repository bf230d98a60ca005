import { currentMemberId } from "../backend/client";
import { installation } from "../backend/frontend-config";
import { findPublished } from "../kit/publish";
import { pause, setUpAt, whenPageIsSetUp, withTimeout } from "../kit/wait";

const MEMBER_TIMEOUT = 8000;
/** Counted from when the page was set up: on a slow connection, the host's script arrives as late as the page's own. */
const HOST_TIMEOUT = 8000;

/**
 * Waits until a host has had time to connect the member. Right after opening, a page knows neither who is signed in nor
 * whether they will be connected. Only after this may it say that they aren't.
 */
export async function waitForHost(): Promise<void> {
  await new Promise<void>(whenPageIsSetUp);
  const ready = findPublished("RerozoraBackend")?.ready.catch(() => null);
  await withTimeout(Promise.resolve(ready), MEMBER_TIMEOUT, () => null);
  const left = setUpAt() + HOST_TIMEOUT - performance.now();
  if (installation().socialHost === true && currentMemberId() && left > 0) await pause(left);
}
