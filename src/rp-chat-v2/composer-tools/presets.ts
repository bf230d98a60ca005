/*
 * Holds the ready-made instructions and the rule for adding one to a command. The commands screen
 * shows the drawing and label of each preset and finds its instruction again by its position in
 * the list.
 */
import type { IconName } from "../../chat-ui/icon-drawings";

/** Ready-made directions for the next reply. */
export const PRESETS: readonly (readonly [drawing: IconName, label: string, instruction: string])[] = [
  ["flame", "More tension", "Increase tension subtly while respecting established character motivations."],
  ["clock", "Slow pacing", "Slow the pacing and linger on the current moment."],
  [
    "play",
    "Move forward",
    "Move the current scene forward naturally. Advance story time only as needed for this instruction.",
  ],
  ["speech", "More dialogue", "Use more character dialogue in the next reply."],
  ["book", "More narration", "Add more descriptive narration grounded in the current scene."],
  ["longer", "Longer reply", "Write a longer next reply without repeating earlier content."],
  ["shorter", "Shorter reply", "Keep the next reply shorter and focused."],
  ["people", "Side characters act", "Let relevant AI-controlled side characters act naturally within their knowledge."],
  ["shield", "Don’t control me", "Do not write my persona’s actions, dialogue, thoughts, feelings or decisions."],
  [
    "compass",
    "Fix continuity",
    "Respect established continuity and resolve inconsistencies without inventing past events.",
  ],
];

/**
 * Limits the whole command, line breaks included. The textarea and its counter use the same
 * number.
 */
export const MAX_COMMAND_LENGTH = 500;

/** Adds an instruction to the command, on a line of its own. Null if the command would be too long. */
export function withInstruction(command: string, instruction: string): string | null {
  // Empty parts drop out, so no stray line break appears. The 49 characters of “Slow pacing” fit
  // after a command of 450 (450 + 1 + 49 = 500), but not after 451.
  const next = [command.trim(), instruction].filter(Boolean).join("\n");
  return next.length > MAX_COMMAND_LENGTH ? null : next;
}
