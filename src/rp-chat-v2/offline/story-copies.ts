import { typedSince } from "../../kit/composer-draft";
import { newId } from "../../kit/ids";
import { jsonCopy } from "../../kit/json";
import { type RpBackup, validateBackup } from "./backup";
import { OWNER, seedMeta, seedRp } from "./sample-story";
import { committedReply, type StoredStory } from "./stored-story";
import { type OfflineData, readStoredStory, readStoryData } from "./story-records";

/** A new story that was made from another one, with an id of its own. */
export interface NewStory {
  story: StoredStory;
  data: OfflineData;
}

/** Copies the whole story, or only its committed replies up to the turn at `turnIndex`. */
export function copyStory(story: StoredStory, data: OfflineData, turnIndex: number | null): NewStory {
  const isWhole = turnIndex === null;
  const turns = isWhole ? story.turns : canonUntil(story, turnIndex);
  const kept = new Set(turns.flatMap(({ id, variants }) => [id, ...variants.map((reply) => reply.id)]));
  const isCopied = (source: unknown) => isWhole || !source || kept.has(String(source));
  const copy = jsonCopy(data);
  return {
    story: {
      ...story,
      id: `preview-clone:${newId()}`,
      turns,
      revision: 0,
      derivationStatus: "ready",
      outbox: [],
      activity: [],
    },
    data: {
      ...withoutSentDraft(turns, copy),
      title: `${copy.title} · copy`,
      checkpoints: copy.checkpoints.filter(({ turnId }) => isCopied(turnId)),
      timeline: copy.timeline.filter(({ sourceVariantId }) => isCopied(sourceVariantId)),
    },
  };
}

/** A message without a reply is in the composer, too. A copy leaves it out there, or it would be sent a second time. */
function withoutSentDraft(turns: StoredStory["turns"], { pendingSend: _, ...data }: OfflineData): OfflineData {
  const latest = turns.at(-1);
  const isUnanswered = latest?.prompt && latest.variants.length === 0;
  return isUnanswered ? { ...data, draft: typedSince(data.draft, latest.prompt.content) } : data;
}

const canonUntil = ({ turns }: StoredStory, turnIndex: number) =>
  turns.slice(0, turnIndex + 1).flatMap((turn) => {
    const reply = committedReply(turn);
    return reply ? [{ ...turn, variants: [reply], displayedVariantId: reply.id }] : [];
  });

/** Makes a new story from a backup. Fails with the sentence to show if it isn't one. */
export function restoreStory(document: unknown): NewStory {
  const { rp, metadata }: RpBackup = validateBackup(document);
  const story = readStoredStory(rp);
  if (!story) throw new Error("Backup RP history is invalid.");
  const data = readStoryData(metadata);
  return {
    story: { ...story, id: `restored:${newId()}`, owner: OWNER, outbox: [], derivationStatus: "ready" },
    data: { ...withoutSentDraft(story.turns, data), title: `${data.title} · restored` },
  };
}

/** A new story with the first reply of the sample. Its time of day is open until the member sets one. */
export function startStory(date: { mode: string; era: string }): NewStory {
  const story = seedRp(`preview:${newId()}`);
  const data = seedMeta();
  return {
    story: {
      ...story,
      turns: story.turns.slice(0, 1).map((turn) => ({
        ...turn,
        committedVariantId: null,
        variants: turn.variants.map((reply) => ({ ...reply, events: [] })),
      })),
    },
    data: { ...data, date: { ...date, phase: "", manualPhase: true } },
  };
}
