import { replyLength } from "../../backend/transport/records";
import { eachOf, type Fields, isRecord, listOf, numberOf, recordOf, textOf, wordOf } from "../../kit/read";
import { BIBLE_KEYS } from "./categories";
import { detailsOf } from "./persona-details";
import { identified, KNOWLEDGE, readCastMember, readEntry, readMemory, rowsIn } from "./rows";
import type { KnowledgeEntry, RpSettings, StoryState, StoryThread } from "./story-data";

/** The RP as the server answered it, as the story state that screens edit. Whatever is missing takes its usual value. */
export function readStory(bundle: Fields): StoryState {
  const conversation = recordOf(bundle.conversation);
  const state = recordOf(bundle.state);
  const scene = recordOf(state.scene);
  const world = recordOf(state.world_bible);
  const knowledge = recordOf(state.knowledge);
  const threads = threadsIn(scene);
  const personaId = wordOf(conversation.persona_id);

  return {
    title: textOf(conversation.title),
    sceneTitle: textOf(scene.title) || textOf(scene.current_scene),
    sceneNotes: textOf(scene.notes),
    sceneEnvironment: textOf(scene.environment),
    sceneLocks: eachOf(scene.locks, Boolean),
    sceneRevision: numberOf(scene.revision),
    currentSceneId: wordOf(scene.id) || "current-scene",
    locationId: wordOf(scene.location_id),
    sceneStatus: textOf(scene.status) || "active",
    sceneThreads: threads,
    checkpoints: identified(scene.checkpoints, "checkpoint").map((row) => ({ ...row, title: textOf(row.title) })),
    scenario: textOf(scene.description, textOf(scene.summary)),
    location: textOf(scene.location),
    threads: threads.map(({ title }) => title).join("\n"),
    art: textOf(scene.image_url),
    backgroundArt: textOf(scene.background_image_url),
    background: textOf(scene.background_mode) || "Full",
    date: { ...recordOf(scene.date), phase: textOf(scene.story_time) },
    persona: {
      id: personaId,
      name: textOf(conversation.persona_name) || "You",
      ...detailsOf(scene.persona_details, personaId),
    },
    cast: identified(world.characters, "cast").map((row) => readCastMember(row, scene)),
    portraits: eachOf(scene.portraits, (address) => textOf(address)),
    relationships: identified(recordOf(state.relationship).items, "relationship").map((row) => ({
      ...row,
      a: wordOf(row.a),
      b: wordOf(row.b),
    })),
    bible: Object.fromEntries(BIBLE_KEYS.map((key, place) => [place, identified(world[key]).map(readEntry)])),
    memories: identified(bundle.memories, "memory").map(readMemory),
    knowledge: identified(
      KNOWLEDGE.flatMap((_category) => rowsIn(knowledge[_category]).map((row) => ({ ...row, _category }))),
    ).map((row) => readEntry(row) as KnowledgeEntry),
    scenes: listOf(scene.history).map((past) => {
      const row = recordOf(past);
      return { ...row, name: textOf(row.title), summary: textOf(row.note) || textOf(row.description) };
    }),
    imports: listOf(recordOf(state.imports).items).map(recordOf),
    activity: listOf(recordOf(state.activity).items).map(recordOf),
    timeline: identified(world.story_timeline).map(readEntry),
    settings: readSettings(conversation, scene),
  };
}

function readSettings(conversation: Fields, scene: Fields): RpSettings {
  const narration = recordOf(scene.narration_preferences);
  const generation = recordOf(scene.generation_preferences);
  return {
    pov: textOf(narration.pov) || "My POV",
    grammar: textOf(narration.grammar) || "Third person",
    length: replyLength(conversation.reply_length),
    creativity: textOf(generation.creativity) || "Balanced",
    variety: textOf(generation.variety) || "Balanced",
    flow: scene.scene_flow ?? {},
    sceneFlow: recordOf(scene.scene_flow),
    sceneFlowRevision: numberOf(scene.scene_flow_revision),
    temperature: wordOf(generation.temperature),
    topP: wordOf(generation.topP),
  };
}

/** Threads were once plain texts. */
export const threadsIn = (scene: Fields): StoryThread[] =>
  listOf(scene.threads).flatMap((thread) => {
    const row = isRecord(thread) ? { ...thread, title: textOf(thread.title) } : { title: wordOf(thread) };
    return row.title ? [row] : [];
  });
