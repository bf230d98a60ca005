import { poll } from "../../kit/poll";
import { type Fields, recordOf, textOf } from "../../kit/read";
import { reasonOf } from "../../kit/reason";
import type { AutofillResult, RpBackend } from "./types";

/** One autofill job of the World Bible or the memories, followed until it is done or has taken two minutes. */
export interface AutofillJob {
  backend: Pick<RpBackend, "edge">;
  rpId: string;
  category: string;
  sleep: (ms: number) => Promise<void>;
  /** Hears every step in words. */
  onStatus: (message: string) => void;
  /** Whether anybody still waits for this RP. */
  active: () => boolean;
  /** Reads the RP once the job has changed it. */
  reread: () => Promise<void>;
}

const MEMORIES = "zeduzururizi-memory-autofill";
const WORLD = "zeduzururizi-world-autofill";

export async function requestAutofill(job: AutofillJob): Promise<AutofillResult> {
  try {
    return await followed(job);
  } catch (failure) {
    const said = reasonOf(failure, "Autofill failed.");
    const message = said.includes("PROVIDER_DISPATCH_NOT_APPROVED")
      ? "Autofill is blocked by the server’s provider approval check. No processing job was started."
      : said;
    job.onStatus(message);
    throw new Error(message, { cause: failure });
  }
}

async function followed({ backend, rpId, sleep, onStatus, active, reread, ...job }: AutofillJob) {
  const remembers = job.category === "memories";
  const asked = { rp_id: rpId, category: remembers ? "all" : job.category };
  const ask = async (name: string, action: string | null, input: Fields = asked) =>
    accepted(await backend.edge(name, action, input));

  onStatus("Requesting autofill…");
  const started = remembers ? await ask(MEMORIES, null) : await ask(WORLD, "plan");
  if (!remembers || started.pending || started.background) {
    onStatus("Autofill is queued. Waiting for the background worker…");
    const ended = await poll({ times: 40, every: 3000, sleep }, async () => {
      if (!active()) return "left";
      const job = await ask(WORLD, "status");
      const state = stateOf(job);
      if (state === "running") onStatus(progressOf(job));
      return state === "running" ? undefined : state;
    });
    if (ended === "left") return { pending: true as const, message: "Autofill continues in the background." };
    if (!ended) {
      onStatus("Autofill is still processing. You can continue the story and return later.");
      return { pending: true as const, message: "Autofill is still processing." };
    }
    if (remembers) await ask(MEMORIES, null, { rp_id: rpId });
  }
  await reread();
  onStatus("Autofill completed. Saved story data refreshed.");
  return { completed: true as const, message: "Autofill completed." };
}

function accepted(answer: unknown): Fields {
  const said = recordOf(answer);
  if (said.ok === true && said.accepted !== false) return said;
  throw new Error(textOf(said.message) || textOf(said.error) || "The server did not accept autofill.");
}

function stateOf(job: Fields): "running" | "completed" {
  const status = textOf(job.status);
  if (["failed", "cancelled", "review_required"].includes(status)) {
    throw new Error(textOf(job.error) || "Autofill could not finish.");
  }
  if (status === "none") throw new Error("The server could not find this autofill job.");
  return status === "completed" ? "completed" : "running";
}

const progressOf = ({ status, progress }: Fields): string =>
  `Autofill ${status === "queued" ? "queued" : "processing"}${Number.isFinite(progress) ? ` · ${progress}%` : ""}…`;
