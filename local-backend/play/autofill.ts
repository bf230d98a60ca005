import { BIBLE_KEYS } from "../../src/service/world-bible";
import type { Call } from "../call";
import { text } from "../input";
import { Refusal } from "../refusal";
import { learnEntries, learnMemory, learnScene } from "./learning";
import { ownRp } from "./rps";

/** The categories of jobs for a whole story, and the World Bible lists that each of them fills. */
const LISTS: Record<string, string[]> = {
  ...Object.fromEntries(BIBLE_KEYS.map((key) => [key, [key]])),
  secrets: ["secrets_knowledge"],
  all: ["overview", "current_state", "locations"],
};

interface Job {
  id: string;
  category: string;
  kind: "world" | "memory";
  status: string;
  progress: number;
}

/** Fills a part of the state at once. */
export async function autofillState(call: Call) {
  const rp = await ownRp(call, call.body.rp_id);
  switch (text(call.body.scope)) {
    case "scene":
      return { ok: true, state: await learnScene(call, rp.id) };
    case "knowledge":
      return { ok: true, state: await learnEntries(call, rp.id, "knowledge", ["theories"]) };
    case "physical":
      return { ok: true, state: await learnEntries(call, rp.id, "world_bible", ["physical_continuity"]) };
    default:
      throw new Refusal(400, "This section cannot be filled.");
  }
}

export async function planWorld(call: Call) {
  const category = text(call.body.category);
  if (!Object.hasOwn(LISTS, category)) throw new Refusal(400, "This category cannot be filled.");
  return startJob(call, "world", category);
}

/** Starts a memory job. The page's last call has no category and only confirms that it has seen the result. */
export async function autofillMemories(call: Call) {
  if (!call.body.category) return { ok: true, rp_id: (await ownRp(call, call.body.rp_id)).id };
  return { ...(await startJob(call, "memory", "all")), background: true };
}

async function startJob(call: Call, kind: Job["kind"], category: string) {
  const rp = await ownRp(call, call.body.rp_id);
  await call.sql.rows("insert into autofill_jobs (rp_id, category, kind, status) values ($1, $2, $3, 'queued')", [
    rp.id,
    category,
    kind,
  ]);
  return { ok: true, accepted: true, status: "queued" };
}

/** Nothing runs in the background: each request for the status takes the job one step further. */
export async function autofillStatus(call: Call) {
  const rp = await ownRp(call, call.body.rp_id);
  const job = await call.sql.row<Job>(
    "select * from autofill_jobs where rp_id = $1 and category = $2 order by created_at desc, id limit 1",
    [rp.id, text(call.body.category)],
  );
  if (!job) return { ok: true, status: "none" };
  const answer = { ok: true, status: job.status, progress: job.progress };
  if (job.status === "queued") await updateJob(call, job, "processing", 50);
  else if (job.status === "processing") {
    await (job.kind === "memory"
      ? learnMemory(call, rp.id)
      : learnEntries(call, rp.id, "world_bible", LISTS[job.category] ?? []));
    await updateJob(call, job, "completed", 100);
  }
  return answer;
}

async function updateJob({ sql }: Call, { id }: Job, status: string, progress: number): Promise<void> {
  await sql.rows("update autofill_jobs set status = $2, progress = $3 where id = $1", [id, status, progress]);
}
