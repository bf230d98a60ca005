import { type Fields, isRecord, listOf, numberOf, recordOf, textOf } from "../../kit/read";
import { withDetailsApart } from "../model/persona";
import type { RpCommand, RpData, RpSettings } from "../model/story-data";
import { readStory } from "../model/story-state";
import type { StoredReply, StoredStory, StoredTurn } from "./stored-story";

/** The story state, with some fields that only a story in the browser has. */
export interface OfflineData extends RpData {
  /** Which of the prewritten replies comes next. */
  fixtureIndex: number;
  /** The settings and commands for the last reply. */
  lastRequest?: { settings: RpSettings; directions: RpCommand[]; researchContext: Fields[]; at: string };
  /** A message that has its turn in the story, but no reply yet. It stays in the composer until then. */
  pendingSend?: string;
}

export function newStoryData(): OfflineData {
  const usual = readStory({});
  return {
    ...usual,
    settings: { ...usual.settings, flow: "Automatic" },
    commands: [],
    draft: "",
    formDrafts: {},
    suggestions: [],
    fixtureIndex: 0,
  };
}

/** Reads story state from storage or a file. Fields that are missing or of another type get their usual values. */
export function readStoryData(stored: unknown): OfflineData {
  const data = withDefaults(newStoryData(), withDetailsApart(recordOf(stored))) as unknown as OfflineData;
  data.memories = data.memories.map((row) => withDefaults(MEMORY, recordOf(row)) as typeof row);
  data.cast = data.cast.map((row) => withDefaults(CAST_MEMBER, recordOf(row)) as typeof row);
  data.activity = data.activity.filter(isRecord);
  return data;
}

const MEMORY = { title: "", text: "", archived: false, whoRemembers: [], participants: [], lockedFields: [] };
const CAST_MEMBER = { name: "", role: "", notes: "", origin: "RP only" };

const withDefaults = (usual: object, stored: Fields): Fields => ({
  ...stored,
  ...Object.fromEntries(
    Object.entries(usual).map(([name, value]) => {
      const own = Object.hasOwn(stored, name) ? stored[name] : undefined;
      if (isRecord(value) && isRecord(own)) return [name, withDefaults(value, own)];
      const isSameKind = typeof own === typeof value && Array.isArray(own) === Array.isArray(value) && own !== null;
      return [name, isSameKind || value === undefined ? own : value];
    }),
  ),
});

/** Reads a story's turns from storage or a file. Returns null if it isn't a story. */
export function readStoredStory(stored: unknown): StoredStory | null {
  const { id, owner, revision, derivationStatus, turns, derived, manualFacts, outbox, activity } = recordOf(stored);
  if (!textOf(id) || !Array.isArray(turns)) return null;
  return {
    id: textOf(id),
    owner: textOf(owner),
    revision: numberOf(revision),
    derivationStatus: derivationStatus === "pending" ? "pending" : "ready",
    turns: turns.map(recordOf).map(readTurn),
    derived: rowsOf(derived),
    manualFacts: rowsOf(manualFacts),
    outbox: rowsOf(outbox),
    activity: rowsOf(activity),
  };
}

function readTurn(turn: Fields): StoredTurn {
  const { id, prompt, promptRevision, variants, displayedVariantId, committedVariantId } = turn;
  return {
    ...turn,
    id: textOf(id),
    prompt: isRecord(prompt) ? { id: textOf(prompt.id), content: textOf(prompt.content) } : null,
    promptRevision: numberOf(promptRevision),
    variants: listOf(variants).map(recordOf).map(readReply),
    displayedVariantId: textOf(displayedVariantId) || null,
    committedVariantId: textOf(committedVariantId) || null,
  };
}

const readReply = (reply: Fields): StoredReply => ({
  ...reply,
  id: textOf(reply.id),
  content: textOf(reply.content),
  promptRevision: numberOf(reply.promptRevision),
  events: rowsOf(reply.events),
});

/** The fields of these rows aren't checked, since only this folder writes them. */
const rowsOf = <Row>(list: unknown): Row[] => listOf(list).filter(isRecord) as Row[];
