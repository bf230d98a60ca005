import { type Fields, isRecord, recordOf } from "../../kit/read";
import type { StoredRp } from "../../service/playing";
import { DOCUMENTS } from "./documents";
import { readMemories } from "./rows";
import { RP_ROW } from "./rp-fields";
import { combineVersions, type FieldRow, isWritten, readFields } from "./stored-field";
import type { StoryState } from "./story-data";
import { findTextConflicts } from "./text-conflicts";

type Name = keyof StoryState;

/** Turns a stored RP into the story state that screens edit. What is missing gets its usual value. */
export function readStory({
  conversation = {},
  messages = [],
  memories = [],
  state = {},
}: Partial<StoredRp>): StoryState {
  const rp: StoredRp = { conversation, messages, memories, state };
  const story: Fields = readFields(RP_ROW, conversation, rp);
  for (const [type, table] of Object.entries(DOCUMENTS)) {
    for (const [name, value] of Object.entries(readFields(table, recordOf(state[type]), rp))) {
      // A group may have its fields in several documents, as the settings have.
      story[name] = isRecord(story[name]) && isRecord(value) ? { ...story[name], ...value } : value;
    }
  }
  return { ...story, memories: readMemories(memories) } as StoryState;
}

const FIELD_ROWS = new Map(
  [RP_ROW, ...Object.values(DOCUMENTS)].flatMap((table): [string, FieldRow][] => Object.entries(table)),
);

/** The fields that members can change. */
export const WRITABLE: readonly Name[] = [
  "memories",
  ...[...FIELD_ROWS].flatMap(([name, row]) => (isWritten(row) ? [name as Name] : [])),
];

/**
 * The fields in which two devices can write different texts in place of each other. A merge keeps the threads of both,
 * and the persona, the date and the settings are quickly chosen again.
 */
const PROSE_FIELDS = WRITABLE.filter((name) => !["persona", "threads", "date", "settings"].includes(name));

export const findStoryConflicts = (base: StoryState, mine: StoryState, theirs: StoryState): Record<string, string> =>
  Object.assign({}, ...PROSE_FIELDS.map((name) => findTextConflicts(base[name], mine[name], theirs[name], [name])));

type Combine = (...versions: [unknown, unknown, unknown]) => unknown;
type Versions<Story> = readonly [Story, Story, Story];

/** Makes one version of the named fields out of three, for example by a merge. */
export const combineFields = (
  combine: Combine,
  names: readonly Name[],
  [one, two, three]: Versions<Partial<StoryState>>,
): Partial<StoryState> =>
  Object.fromEntries(
    names.map((name) => [name, combineVersions(FIELD_ROWS.get(name), combine, [one[name], two[name], three[name]])]),
  );

/** The same for the whole story. What members can't change is taken from the last version. */
export const combineStories = (combine: Combine, ...versions: Versions<StoryState>): StoryState => ({
  ...versions[2],
  ...combineFields(combine, WRITABLE, versions),
});
