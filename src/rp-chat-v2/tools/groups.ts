/*
 * Holds the texts, icons and links of the pages in the RP Control Centre as plain data, with a
 * lookup by id. Screens read a group and draw its rows, so a page gains or loses a row here
 * without a change to its code. Nothing checks that a route in a row exists; it has to match the
 * route of a tool.
 */
import type { StoryIcon } from "../../chat-ui/ui-components";

/** A row in a group of the RP Control Centre: the route to which it leads, and its texts. */
export interface ToolLink {
  /**
   * The same route may stand in several groups, each time with words of its own: `imports` is
   * "Import History" under the story and "Imported RP History" under VESK.
   */
  readonly route: string;
  readonly label: string;
  /**
   * Rows may go without it, as those of the VESK and AI groups do.
   */
  readonly text?: string;
  /** Shown with the picture of the scene. */
  readonly isFeatured?: boolean;
}

/** A group of the RP Control Centre: its page is the route `group/` plus its id. */
export interface ControlGroup {
  /**
   * Has to be unique, since the lookup below stops at the first match. The id `story` gives the
   * page `group/story`.
   */
  readonly id: string;
  /**
   * The management page takes its title and subtitle from its group, so a change to either shows
   * there as well.
   */
  readonly name: string;
  readonly subtitle: string;
  readonly icon: StoryIcon;
  /** The text below the group's name in the Control Centre. A group without it has no row there. */
  readonly caption?: string;
  /**
   * Kept in the order in which the rows are written.
   */
  readonly links: readonly ToolLink[];
  /** The closing words below the rows, one a line. */
  readonly closing?: readonly string[];
}

/**
 * Makes a plain row. Without a text, `text` is present but undefined. It can't mark a row as
 * featured, so the Scene Manager's row below spreads the result and adds `isFeatured` itself.
 */
const link = (route: string, label: string, text?: string): ToolLink => ({ route, label, text });

/**
 * The group `characters` has no caption and so no row in the Control Centre, but it is still found
 * by its id. Several of its links repeat those of `story`, so a route that changes has to be
 * changed in both. Tools name their group's page as `parent`, such as `group/vesk`, which means
 * that an id can't be renamed here alone.
 */
export const GROUPS: readonly ControlGroup[] = [
  {
    id: "story",
    name: "Story & Scene",
    subtitle: "Manage your scene, characters and relationships",
    icon: "story_scene",
    caption: "Scenario, current scene, time and flow",
    links: [
      { ...link("scenes", "Scene Manager", "Manage the current scene and its history."), isFeatured: true },
      link("scene", "Scenario & Current Scene", "See the current location and characters detected in this scene."),
      link("on-scene", "On Scene", "See who is currently present and manage scene participation."),
      link("date", "Date & Timeline", "Story date, time changes and timeline events."),
      link("flow", "Scene Flow", "Control how the story progresses and automatic scene participation."),
      link("relationships", "Relationships", "View and edit each character relationship and its current dynamics."),
      link("persona", "Playing As", "Set and manage your current persona."),
      link("cast", "Cast & Characters", "Manage the live characters in this RP."),
      link("pictures", "Pictures & Avatars", "Manage character images and portraits."),
      link("imports", "Import History", "Import past RP history."),
    ],
    closing: ["Every scene", "brings your world", "a little closer."],
  },
  {
    id: "characters",
    name: "Characters & Relationships",
    subtitle: "Manage your persona, cast and dynamics",
    icon: "cast_characters",
    links: [
      link("persona", "Playing As", "Set and manage your current persona."),
      link("persona/edit", "Edit Persona", "View and edit your persona details."),
      link("cast", "Cast & Characters", "Manage the characters in this RP."),
      link("relationships", "Relationships", "View and edit relationships and dynamics."),
      link("pictures", "Pictures & Avatars", "Manage character images and portraits."),
      link("imports", "Import History", "Import past RP history (non-canonical)."),
    ],
    closing: ["The people in your story", "make the world feel alive."],
  },
  {
    id: "vesk",
    name: "VESK & Continuity",
    subtitle: "A story that remembers.",
    icon: "vesk_continuity",
    caption: "World Bible, memories and timeline",
    links: [
      link("bible", "World Bible"),
      link("memories", "Memories"),
      link("timeline", "Timeline & Events"),
      link("knowledge", "Knowledge & Theories"),
      link("imports", "Imported RP History"),
    ],
  },
  {
    id: "pov",
    name: "POV & Narration",
    subtitle: "Choose how your story is told.",
    icon: "pov_narration",
    caption: "Perspective, narration style and voice",
    links: [
      link("ref/perspective", "Story Perspective", "Other Side, My POV or Mixed POV"),
      link("ref/person", "Narration Person", "First, second or third person"),
      link("ref/rules", "Perspective Rules", "Your agency and character knowledge"),
    ],
    closing: ["Your story. Your perspective. Your rules."],
  },
  {
    id: "ai",
    name: "AI & Generation",
    subtitle: "Shape your next reply",
    icon: "ai_generation",
    caption: "Model, reply length, creativity and active context",
    links: [
      link("ai", "Generation Settings"),
      link("models", "Available Models"),
      link("context", "Active Context"),
      link("advanced", "Advanced Generation Settings"),
    ],
  },
  {
    id: "management",
    name: "RP Management",
    subtitle: "Manage, clone and refresh this RP.",
    icon: "rp_management",
    caption: "Clone, refresh and reset options",
    links: [
      link("ref/full-clone", "Full Clone", "Create a complete copy of this RP."),
      link("ref/partial-clone", "Partial Clone", "Copy through a selected canonical turn."),
      link("ref/refresh", "Refresh RP", "Reload saved RP data and context."),
      link("ref/reset", "Reset RP Settings", "Reset generation and narration preferences."),
      link("ref/export", "Export & Backup", "Save a local backup of this RP."),
      link("ref/history", "Manage History", "Inspect committed story history."),
      link("ref/danger", "Danger Zone", "Permanent deletion availability."),
    ],
    closing: ["Your story. Your control. Always yours."],
  },
];

/**
 * The id has to match exactly. An unknown one gives undefined, so callers need a fallback, such as
 * an empty list of links.
 */
export const groupOf = (id: string): ControlGroup | undefined => GROUPS.find((group) => group.id === id);
