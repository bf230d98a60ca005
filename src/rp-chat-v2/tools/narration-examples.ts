/** The same moments in each grammatical person. They are examples, and change nothing in the story. */
interface Examples {
  readonly person: string;
  readonly example: string;
  /**
   * The order matters: the person screen starts with the first sample and can switch to the
   * second, while combinedExample takes the second.
   */
  readonly samples: readonly [string, string];
}

export const EXAMPLES: readonly Examples[] = [
  {
    person: "First person",
    example: "I walked into the room, taking in the surroundings.",
    samples: [
      "I stepped into the candlelit hall. Conversations softened as the door closed behind me.",
      "I stayed near the doorway while the host greeted the arriving guests.",
    ],
  },
  {
    person: "Second person",
    example: "You walked into the room, taking in the surroundings.",
    samples: [
      "You step into the candlelit hall. Conversations soften as the door closes behind you.",
      "You remain near the doorway while the host greets the arriving guests.",
    ],
  },
  {
    person: "Third person",
    example: "She walked into the room, taking in the surroundings.",
    samples: [
      "She stepped into the candlelit hall. Conversations softened as the door closed behind her.",
      "She remained near the doorway while the host greeted the arriving guests.",
    ],
  },
];

/**
 * A grammar that matches no entry falls back to the last one, so the order of EXAMPLES decides the
 * default: "Plural" would give the third person texts.
 */
export const examplesFor = (grammar: string): Examples | undefined =>
  EXAMPLES.find(({ person }) => person === grammar) ?? EXAMPLES.at(-1);

/** An example text for a perspective, told in a grammatical person. */
export function combinedExample(pov: string, grammar: string): string {
  // This text mentions no persona, so the grammatical person makes no difference and is not looked
  // up.
  if (pov.startsWith("Other Side")) return "Beyond the doorway, the host quietly considered the unanswered invitation.";
  const [, sample] = examplesFor(grammar)?.samples ?? [];
  // The added thought belongs to a host, so it stays in the third person even after a first person
  // sample.
  const thought = pov === "Mixed POV" ? " The host privately wondered whether the invitation had arrived in time." : "";
  return `${sample}${thought}`;
}
