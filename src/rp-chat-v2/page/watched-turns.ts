import type { Infrastructure } from "../../infrastructure/browser";
import type { RpHealth } from "../model/types";

/** Tells the installation how turns and drafts fare, and holds updates back while a reply is being written. */
export const watchedTurns = ({ health, work }: Infrastructure): RpHealth => ({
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
