import { type Fields, isRecord, recordOf } from "../../kit/read";
import type { StoredRp } from "../../service/playing";
import { textsAtOdds } from "./at-odds";
import { DOCUMENTS } from "./documents";
import { readMemories } from "./rows";
import { RP_ROW } from "./rp-fields";
import { compared, type FieldRow, isWritten, readFields } from "./stored-field";
import type { StoryState } from "./story-data";

type Name = keyof StoryState;

/** The RP as it is stored, as the story state that screens edit. Whatever is missing takes its usual value. */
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

const ROWS = new Map(
  [RP_ROW, ...Object.values(DOCUMENTS)].flatMap((table): [string, FieldRow][] => Object.entries(table)),
);

/** What members can change. */
export const WRITABLE: readonly Name[] = [
  "memories",
  ...[...ROWS].flatMap(([name, row]) => (isWritten(row) ? [name as Name] : [])),
];

/** Of the others, threads keep the lines of both sides, and what was chosen can be chosen again. */
const IN_WORDS = WRITABLE.filter((name) => !["persona", "threads", "date", "settings"].includes(name));

export const storiesAtOdds = (base: StoryState, mine: StoryState, theirs: StoryState): Record<string, string> =>
  Object.assign({}, ...IN_WORDS.map((name) => textsAtOdds(base[name], mine[name], theirs[name], [name])));

type Compare = (...versions: [unknown, unknown, unknown]) => unknown;
type Versions<Story> = readonly [Story, Story, Story];

/** Three versions of some fields made into one. */
export const comparedFields = (
  compare: Compare,
  names: readonly Name[],
  [one, two, three]: Versions<Partial<StoryState>>,
): Partial<StoryState> =>
  Object.fromEntries(
    names.map((name) => [name, compared(ROWS.get(name), compare, [one[name], two[name], three[name]])]),
  );

/** The same for the whole story. What members can't change is as in the last version. */
export const comparedStories = (compare: Compare, ...versions: Versions<StoryState>): StoryState => ({
  ...versions[2],
  ...comparedFields(compare, WRITABLE, versions),
});
