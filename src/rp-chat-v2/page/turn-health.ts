import type { Infrastructure } from "../../infrastructure/browser";
import type { RpHealth } from "../model/types";

/**
 * Reports to the installation whether turns and drafts succeed, and delays updates of the app while a reply is written.
 */
export const turnHealth = ({ health, work }: Infrastructure): RpHealth => ({
  async turn(operation, run) {
    const ended = work.begin();
    try {
      return await health.track("roleplay", operation, run, {
        mutation: true,
        verify: (done) => done === true,
      });
    } finally {
      ended();
    }
  },
  draft: (write) => health.sync("roleplay", "persist", write, { verify: (kept) => kept }),
});
