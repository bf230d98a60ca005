import { listOf, looseTextOf, recordOf } from "../../kit/read";
import { knowledgeEntries } from "./knowledge";
import { rows } from "./rows";
import { SCENE } from "./scene-fields";
import { type FieldTable, readOnly } from "./stored-field";
import type { LiveRelationship } from "./story-data";
import { WORLD_BIBLE } from "./world-bible-fields";

const listed = readOnly("items", (stored) => listOf(stored).map(recordOf));

/** The documents of a story's state, in the order in which they are saved. The service alone writes the last two. */
export const DOCUMENTS = {
  scene: SCENE,
  world_bible: WORLD_BIBLE,
  relationship: {
    relationships: rows<LiveRelationship>("items", {
      prefix: "relationship",
      read: (row) => ({ ...row, a: looseTextOf(row.a), b: looseTextOf(row.b) }),
    }),
  },
  knowledge: { knowledge: knowledgeEntries },
  imports: { imports: listed },
  activity: { activity: listed },
} satisfies Record<string, FieldTable>;
