import { lineDrawing } from "../../chat-ui/ui-components";
import type { Markup } from "../../kit/html";

const PHASES = [
  ["sunrise", /dawn|sunrise|daybreak|early morning/],
  ["sunset", /dusk|sunset|twilight/],
  ["moon", /evening|night|midnight|moon/],
  ["sun", /morning|noon|afternoon|daytime|midday|day/],
] as const;

type Phase = (typeof PHASES)[number][0] | "unknown";

/** The icon for a story time such as "late evening": the first phase of the list that fits. */
export const dayPhaseOf = (time: string): Phase => {
  const text = time.toLowerCase();
  return PHASES.find(([, words]) => words.test(text))?.[0] ?? "unknown";
};

const HORIZON = "M3.5 18.5h17M7 18.5a5 5 0 0 1 10 0M4.6 11.6l1.5 1.3M19.4 11.6l-1.5 1.3";
const DRAWINGS: Record<Phase, string> = {
  sunrise: `${HORIZON}M12 9.5V4M9.5 6.5 12 4l2.5 2.5`,
  sunset: `${HORIZON}M12 4v5.5M9.5 7 12 9.5 14.5 7`,
  moon: "M18.5 15.2A7.5 7.5 0 0 1 9.3 5.5a7.5 7.5 0 1 0 9.2 9.7zM17 4v4M15 6h4",
  sun: "M12 8a4 4 0 1 0 0 8 4 4 0 0 0 0-8zM12 2.5v2M12 19.5v2M2.5 12h2M19.5 12h2M5.3 5.3l1.4 1.4M17.3 17.3l1.4 1.4M18.7 5.3l-1.4 1.4M6.7 17.3l-1.4 1.4",
  unknown: "M12 3.5a8.5 8.5 0 1 0 0 17 8.5 8.5 0 0 0 0-17zM12 7.5V12l3 2",
};

export function storyTimeIcon(time: string): Markup {
  const phase = dayPhaseOf(time);
  return lineDrawing(DRAWINGS[phase], { class: `story-phase-icon story-phase-${phase}` });
}
