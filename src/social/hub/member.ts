import { partner } from "../../kit/publish";
import { socialLayer } from "../data";
import type { UnreadCounts } from "./tabs";
import type { HubContext } from "./view";

/** Who uses the hub, and how much waits for them. `counted` hears when there are new counts. */
export function hubMember(counted: () => void) {
  let session: Promise<HubContext["session"]> | null = null;
  let counts: UnreadCounts = {};
  /** Counts of one member are none of the next one's. */
  let changes = 0;

  return {
    unread: () => counts,

    /** Asked once for all views. Who was asked for before the layer changed is known to older renders alone. */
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
      const data = partner("RerozoraSocialData");
      if (!data?.supports("unreadCounts")) return;
      const asked = changes;
      try {
        const answer = await data.unreadCounts();
        if (asked !== changes) return;
        counts = answer;
        counted();
      } catch {
        // The tabs say what they said.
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
