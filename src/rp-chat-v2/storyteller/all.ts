/*
 * Lists the tools near the composer and the actions that open them, for the app to register. An
 * entry is either a tool with a route and a screen, or a bare table of actions. The screens
 * written out here sit behind import() inside a function, so reading this list does not load their
 * modules. Several actions do nothing but navigate to a route from the same list.
 */
import { btn } from "../../conversation/ui-components";
import { says } from "../app/says";
import type { Doings, Tool } from "../app/tool";
import { loadedLate } from "../hosts/loaded-late";
import { storyHistory } from "./history";
import { plusMenu } from "./plus-menu";
import { researchWords } from "./research-words";
import { takeBackCommands } from "./waiting-commands";

/**
 * Spread into two entries, "research" and "research/", so that the plain route and one with
 * something after the slash open the same screen under the same title.
 */
const research = {
  title: "Search the Web",
  subtitle: "Find real-world information for this RP",
  // The button only names "research-help"; the action table below answers it, building the help
  // words from the app at the moment of the press.
  headControl: () => btn("research-help", "?", "icon-button", { "aria-label": "About this search" }),
  screen: { module: loadedLate(async () => (await import("./web-research")).webResearch) },
};

/** The tools within one or two taps from the composer, and those that keep a story safe. */
export const STORYTELLER: readonly (Tool | Doings)[] = [
  {
    route: "commands-ui",
    title: "RP Commands",
    subtitle: "Hidden director notes for the next reply.",
    parent: "chat",
    screen: { module: loadedLate(async () => (await import("./rp-commands")).rpCommands) },
  },
  { route: "research", ...research },
  { route: "research/", ...research },
  storyHistory,
  {
    route: "ref/export",
    title: "Export & Backup",
    subtitle: "Download a private backup or restore one as a separate RP.",
    parent: "group/management",
    icon: "storage_data",
    screen: { module: loadedLate(async () => (await import("./backups")).storyBackups) },
  },
  {
    actions: {
      commands: plusMenu,
      "take-back-commands": takeBackCommands,
      "hidden-command": ({ navigate }) => navigate("commands-ui"),
      "research-help": (app, ...press) => says("Search the Web", researchWords(app).help)(app, ...press),
      "web-search": ({ navigate }) => navigate("research"),
      "web-research": ({ navigate }) => navigate("research"),
    },
  },
];
