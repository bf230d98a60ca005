/** The help centre's categories in the order of its navigation, each with its guides in the order of its list. */
export interface Category {
  /**
   * Has to be unique, and has to appear in `GUIDE_ORDER` too: both lists hold the same eleven ids,
   * so adding, renaming or removing one means changing both. Category ids and guide names are
   * separate sets, although "world-bible", "account" and "safety" occur in each.
   */
  id: string;
  /**
   * The text for readers. Nothing in these lists refers to it, so it can be reworded without
   * touching the id, as with "direct-play", which is called "SFW & NSFW".
   */
  name: string;
  /** What the category covers, in one line. */
  description: string;
  /** The guides' file names. */
  guides: readonly string[];
}

/**
 * The position of an entry carries meaning, so moving one changes the navigation. Compared with
 * `GUIDE_ORDER`, only two entries trade places: "rp-command-center" is third here and fifth there,
 * and "imports" is fifth here and third there. Each guide is listed under one category only.
 */
export const CATEGORIES: readonly Category[] = [
  {
    id: "getting-started",
    name: "Getting Started",
    description: "Your first steps, your Persona and your first story",
    guides: ["welcome", "persona", "first-rp"],
  },
  {
    id: "characters-scenarios",
    name: "Characters & Scenarios",
    description: "Creating the people and places in your stories",
    guides: [
      "characters-vs-scenarios",
      "create-character",
      "create-scenario-simple",
      "create-scenario-advanced",
      "drafts-creations",
    ],
  },
  {
    id: "rp-command-center",
    name: "RP Command Center",
    description: "Everything you can change while you play",
    guides: ["control-centre", "replies", "commands", "scenes", "cast"],
  },
  {
    id: "world-bible",
    name: "World Bible & Memories",
    description: "What your story remembers, and how to correct it",
    guides: ["world-bible", "memories", "knowledge", "locks", "autofill"],
  },
  {
    id: "imports",
    name: "Importing RPs",
    description: "Bringing in stories from somewhere else",
    guides: ["import-rp", "prepare-transcript", "imported-history"],
  },
  {
    id: "direct-play",
    name: "SFW & NSFW",
    description: "The two editions and what each one shows",
    guides: ["direct-and-play", "content-ratings"],
  },
  {
    id: "account",
    name: "Account & Privacy",
    description: "Signing in, your profile and your data",
    guides: ["account", "privacy"],
  },
  {
    id: "billing",
    name: "Subscriptions & Payments",
    description: "Plans, allowances, cancelling and refunds",
    guides: ["plans", "cancel-refund"],
  },
  {
    id: "troubleshooting",
    name: "Troubleshooting",
    description: "What to do when something isn’t working",
    guides: ["connection", "missing-reply"],
  },
  {
    id: "safety",
    name: "Community & Safety",
    description: "Reports, strikes, appeals and getting along",
    guides: ["safety"],
  },
  {
    id: "support",
    name: "Support & Tickets",
    description: "How to write to us and find our answers",
    guides: ["support-tickets"],
  },
];

/** The order of the categories in lists of guides. The navigation has a different one. */
export const GUIDE_ORDER: readonly string[] = [
  "getting-started",
  "characters-scenarios",
  "imports",
  "world-bible",
  "rp-command-center",
  "direct-play",
  "account",
  "billing",
  "troubleshooting",
  "safety",
  "support",
];
