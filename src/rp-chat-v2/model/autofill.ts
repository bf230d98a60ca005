/*
 * Turns a target name into a request and carries it out in one of two ways: a scope is filled by a
 * single call, while a category goes to a job that reports through `onJob`. Both wait for queued
 * writes first, so that the service works from what was already sent to it.
 */
import { fillSection } from "../../service/playing";
import { requestAutofill } from "./autofill-job";
import { autofillRequest } from "./autofill-target";
import type { RequestTracker } from "./request-tracker";
import type { AutofillResult } from "./types";

export interface AutofillParts {
  tracker: RequestTracker;
  sleep: (ms: number) => Promise<void>;
  onJob: (message: string) => void;
}

/** Asks the service to fill sections with what the story tells, one section at a time. */
export function createAutofill({ tracker, sleep, onJob }: AutofillParts) {
  const { story, queue, backend } = tracker;
  // Shared by all calls of the returned function: while one runs, a second gets `pending: true`
  // and requests nothing.
  let running = false;

  async function runAutofill(target: string, category?: string | null): Promise<AutofillResult> {
    const request = autofillRequest(target, category);
    // Held from the start, since another RP may be opened during the waits. `reread` then does
    // nothing.
    const rpId = story.id;
    const isOpen = () => story.id === rpId;
    const reread = async () => {
      if (isOpen()) await tracker.refresh();
    };
    await queue.waitForWrites();
    if ("category" in request) {
      const { category: asked } = request;
      return requestAutofill({ backend, rpId, category: asked, sleep, onStatus: onJob, isOpen, reread });
    }
    const found = await fillSection(backend, rpId, request.scope);
    await reread();
    return {
      completed: true,
      message: found
        ? "Autofill completed. Saved section refreshed."
        : "No supported changes found. Saved details and locks were preserved.",
    };
  }

  return async (target: string, category?: string | null): Promise<AutofillResult> => {
    if (running) return { pending: true, message: "Autofill is already running." };
    running = true;
    try {
      return await runAutofill(target, category);
    } finally {
      // Also runs when `autofillRequest` throws for an unsupported target. Otherwise each later
      // call would be told that autofill is still running.
      running = false;
    }
  };
}
