import { findPublished } from "../../kit/publish";
import { socialLayer } from "../data";
import type { UnreadCounts } from "./tabs";
import type { HubContext } from "./view";

/** The member who uses the hub, and their unread counts. `counted` is called when there are new counts. */
export function hubMember(counted: () => void) {
  let session: Promise<HubContext["session"]> | null = null;
  let counts: UnreadCounts = {};
  /** Goes up with each change of member, so that late counts for the last one are ignored. */
  let changes = 0;

  return {
    unread: () => counts,

    /**
     * Requested once for all views. A session requested before the layer changed only reaches views that were drawn
     * before.
     */
    session(): Promise<HubContext["session"]> {
      if (session) return session;
      const asked = socialLayer().session();
      session = asked;
      asked.catch(() => {
        if (session === asked) session = null;
      });
      return asked;
    },

    async count(): Promise<void> {
      const data = findPublished("RerozoraSocialData");
      if (!data?.supports("unreadCounts")) return;
      const asked = changes;
      try {
        const answer = await data.unreadCounts();
        if (asked !== changes) return;
        counts = answer;
        counted();
      } catch {
        // The tabs keep the last counts.
      }
    },

    /** The layer has changed, and perhaps the member with it. */
    forget(): void {
      session = null;
      counts = {};
      changes += 1;
    },
  };
}
