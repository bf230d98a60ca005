import { callTexting } from "../client";
import type { TextingMessage, TextingParticipant, TextingScenario, TextingThread } from "../core/records";

export interface ListedThread extends TextingThread {
  member_ids: string[];
  last: TextingMessage | null;
  unread: number;
}

export interface OpenScenario {
  scenario: TextingScenario;
  participants: TextingParticipant[];
  threads: ListedThread[];
}

/** Fills in what the service may leave out. */
const withDefaults = (scenario: TextingScenario): TextingScenario => ({
  ...scenario,
  description: scenario.description ?? "",
  story_time_zone: scenario.story_time_zone || "UTC",
});

export const listScenarios = async (): Promise<TextingScenario[]> =>
  (await callTexting<{ items: TextingScenario[] }>("list_scenarios")).items.map(withDefaults);

/** The scenario of each conversation that has been read so far. */
const scenarioOf = new Map<string, string>();

export async function readScenario(scenario_id: string): Promise<OpenScenario> {
  const open = await callTexting<OpenScenario>("get_scenario", { scenario_id });
  for (const { id } of open.threads) scenarioOf.set(id, scenario_id);
  return { ...open, scenario: withDefaults(open.scenario) };
}

export const knownScenario = (threadId: string): string | undefined => scenarioOf.get(threadId);

/**
 * The scenario of a conversation, since addresses only name the conversation. It is searched for once and then
 * remembered.
 */
export async function scenarioIdFor(threadId: string): Promise<string> {
  if (!scenarioOf.has(threadId)) {
    for (const { id } of await listScenarios()) {
      await readScenario(id);
      if (scenarioOf.has(threadId)) break;
    }
  }
  const found = scenarioOf.get(threadId);
  if (!found) throw new Error("Conversation not found.");
  return found;
}
