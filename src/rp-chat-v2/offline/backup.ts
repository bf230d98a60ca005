import { jsonCopy } from "../../kit/json";
import { type Fields, isRecord, listOf, recordOf } from "../../kit/read";
import { BIBLE_KEYS } from "../../service/world-bible";
import type { RpData } from "../model/story-data";
import type { StoredStory } from "./stored-story";

export const BACKUP_FORMAT = "rerozora-rp-backup-v1";

/** A whole story as a file: its turns (`rp`) and its story state (`metadata`). */
export type RpBackup = {
  format: typeof BACKUP_FORMAT;
  version: 1;
  exportedAt: string;
  rp: StoredStory;
  metadata: RpData;
};

/** Fails with the validator's sentence if the story itself isn't valid. */
export function createBackup(rp: StoredStory, metadata: RpData): RpBackup {
  const turns = new Set(rp.turns.map(({ id }) => id));
  // A bookmark stays when its turn is deleted. A backup must not refer to the missing turn.
  const checkpoints = metadata.checkpoints.map(({ turnId, ...checkpoint }) =>
    turnId && !turns.has(turnId) ? checkpoint : { ...checkpoint, turnId },
  );
  const exportedAt = new Date().toISOString();
  return validateBackup({ format: BACKUP_FORMAT, version: 1, exportedAt, rp, metadata: { ...metadata, checkpoints } });
}

/** A copy of the document, if it is a backup. Fails with the sentence to show. */
export function validateBackup(document: unknown): RpBackup {
  const { format, version, rp, metadata } = recordOf(document);
  require(isRecord(document) && format === BACKUP_FORMAT && version === 1, "Choose a REROZORA RP backup (version 1).");
  // This has to come first: the checks after it would crash on a document that is nested too deeply.
  checkStructure(document, 0);
  require(JSON.stringify(document).length <= MAX_SIZE, "Backup exceeds the 20 MB limit.");
  checkHistory(recordOf(rp));
  checkMetadata(recordOf(metadata));
  checkTurns(recordOf(rp), recordOf(metadata));
  return jsonCopy(document) as unknown as RpBackup;
}

const MAX_SIZE = 20 * 1024 * 1024;
const MAX_DEPTH = 80;
const MAX_TURNS = 10_000;
const UNSAFE = new Set(["__proto__", "prototype", "constructor"]);

function require(holds: unknown, otherwise: string): asserts holds {
  if (!holds) throw new Error(otherwise);
}

function checkStructure(value: unknown, depth: number): void {
  require(depth <= MAX_DEPTH, "Backup structure is too deeply nested.");
  if (typeof value !== "object" || value === null) return;
  for (const [name, member] of Object.entries(value)) {
    require(!UNSAFE.has(name), "Backup contains an unsafe field.");
    checkStructure(member, depth + 1);
  }
}

const isText = (value: unknown): value is string => typeof value === "string";
const isFilledText = (value: unknown): value is string => isText(value) && value !== "";

function checkHistory({ id, turns, manualFacts }: Fields): void {
  const isWhole = isFilledText(id) && Array.isArray(turns) && turns.length <= MAX_TURNS && Array.isArray(manualFacts);
  require(isWhole, "Backup RP history is invalid.");
}

const LISTS = ["cast", "relationships", "memories", "timeline", "activity", "scenes", "commands"];
const RECORDS = ["portraits", "formDrafts"];

/** The fields that each row of a list must have. No two rows of a list may have the same id. */
const ROWS = {
  cast: ["id", "name"],
  relationships: ["id", "a", "b"],
  memories: ["id", "title"],
  timeline: ["id", "title"],
  scenes: ["id", "name"],
};

function checkMetadata(metadata: Fields): void {
  const { title, settings, persona, bible, date } = metadata;
  require(isText(title) && [settings, persona, bible, date].every(isRecord), "Backup metadata is invalid.");
  for (const name of LISTS) require(Array.isArray(metadata[name]), `Backup is missing ${name}.`);
  for (const name of RECORDS) require(isRecord(metadata[name]), `Backup is missing ${name}.`);
  for (let place = 0; place < BIBLE_KEYS.length; place += 1) {
    require(Array.isArray(recordOf(bible)[place]), "Backup World Bible categories are invalid.");
  }
  for (const [name, members] of Object.entries(ROWS)) {
    const rows = listOf(metadata[name]).map(recordOf);
    const areWhole = rows.every((row) => members.every((member) => isFilledText(row[member])));
    const areApart = new Set(rows.map(({ id }) => id)).size === rows.length;
    require(areWhole && areApart, `Backup ${name} records are invalid.`);
  }
  const { id, name } = recordOf(persona);
  require(isText(id) && isText(name), "Backup Persona is invalid.");
}

/** No two turns, messages or replies may have the same id. */
function checkTurns({ turns }: Fields, { checkpoints }: Fields): void {
  const known = new Set<unknown>();
  const isNew = (id: unknown): boolean => isText(id) && !known.has(id) && known.add(id).size > 0;
  const turnIds = new Set<unknown>();
  for (const turn of listOf(turns).map(recordOf)) {
    const { id, prompt, variants, displayedVariantId, committedVariantId } = turn;
    require(isNew(id) && Array.isArray(variants), "Backup has invalid or duplicate turn IDs.");
    turnIds.add(id);
    if (prompt) {
      const { id: promptId, content } = recordOf(prompt);
      require(isNew(promptId) && isText(content), "Backup prompt is invalid.");
    }
    const replies = variants.map(recordOf);
    for (const { id: replyId, content, events } of replies) {
      require(isNew(replyId) && isText(content) && Array.isArray(events), "Backup reply is invalid.");
    }
    for (const chosen of [displayedVariantId, committedVariantId]) {
      const isOwn = !chosen || replies.some((reply) => reply.id === chosen);
      require(isOwn, "Backup contains a broken reply reference.");
    }
  }
  for (const { turnId } of listOf(checkpoints).map(recordOf)) {
    require(!turnId || turnIds.has(turnId), "Backup checkpoint points to a missing turn.");
  }
}
