import { poll } from "../../kit/poll";
import { isUnanswered, reasonOf } from "../../kit/reason";
import { type AutofillState, autofillState, closeMemoryJob, fillMemories, fillWorldBible } from "../../service/playing";
import type { Service } from "../../service/service";
import type { AutofillResult } from "./types";

/** One autofill job of the World Bible or the memories, followed until it is done or has taken two minutes. */
export interface AutofillJob {
  backend: Service;
  rpId: string;
  category: string;
  sleep: (ms: number) => Promise<void>;
  /** Called with a sentence for each step. */
  onStatus: (message: string) => void;
  /** Whether this RP is still open. */
  isOpen: () => boolean;
  /** Reads the RP after the job has changed it. */
  reread: () => Promise<void>;
}

export async function requestAutofill(job: AutofillJob): Promise<AutofillResult> {
  try {
    return await followJob(job);
  } catch (failure) {
    const message = reasonOf(failure, "Autofill failed.");
    job.onStatus(message);
    throw new Error(message, { cause: failure });
  }
}

async function followJob({ backend, rpId, category, sleep, onStatus, isOpen, reread }: AutofillJob) {
  const isForMemories = category === "memories";
  onStatus("Requesting autofill…");
  const started = await (isForMemories ? fillMemories(backend, rpId) : fillWorldBible(backend, rpId, category));
  if (isForMemories && !started.isRunning) {
    await reread();
  } else {
    onStatus("Autofill is queued. Waiting for the background worker…");
    const ended = await poll({ times: 40, every: 3000, sleep }, async () => {
      if (!isOpen()) return "left";
      try {
        const job = await autofillState(backend, rpId, isForMemories ? "all" : category);
        if (isRunning(job)) return void onStatus(progressOf(job));
        if (isForMemories) await closeMemoryJob(backend, rpId);
        await reread();
        return "completed";
      } catch (failure) {
        // This question got no answer, but the job goes on. So it is asked again.
        if (isUnanswered(failure)) return undefined;
        throw failure;
      }
    });
    if (ended === "left") return { pending: true as const, message: "Autofill continues in the background." };
    if (!ended) {
      onStatus("Autofill is still processing. You can continue the story and return later.");
      return { pending: true as const, message: "Autofill is still processing." };
    }
  }
  onStatus("Autofill completed. Saved story data refreshed.");
  return { completed: true as const, message: "Autofill completed." };
}

/** Fails if the job has ended without being completed. */
function isRunning({ status, error }: AutofillState): boolean {
  if (["failed", "cancelled", "review_required"].includes(status))
    throw new Error(error || "Autofill could not finish.");
  if (status === "none") throw new Error("The server could not find this autofill job.");
  return status !== "completed";
}

const progressOf = ({ status, progress }: AutofillState): string =>
  `Autofill ${status === "queued" ? "queued" : "processing"}${progress === null ? "" : ` · ${progress}%`}…`;
