/*
 * Registers what the composer's quick tools add to the app: the screens for hidden commands and
 * web search, and the actions that lead to them. `toolboxOf` files entries with a `route` as
 * tools, while the last entry brings only actions. Each screen's code sits behind a dynamic
 * import, apart from this list's own imports.
 */
import { btn } from "../../chat-ui/ui-components";
import { showTextAction } from "../app/text-action";
import type { Tool, ToolHandlers } from "../app/tool";
import { lazyModule } from "../hosts/lazy-module";
import { takeBackCommands } from "./pending-commands";
import { plusMenu } from "./plus-menu";
import { researchTexts } from "./research-texts";

/**
 * Shared by two entries, so both have the very same `screen` object. `Toolbox.screen` compares
 * these objects, which makes `research/results/visual` resolve to `research`.
 */
const research = {
  title: "Search the Web",
  subtitle: "Find real-world information for this RP",
  headControl: () => btn("research-help", "?", "icon-button", { "aria-label": "About this search" }),
  screen: { module: lazyModule(async () => (await import("./web-research")).webResearch) },
};

/** The tools within one or two taps from the composer. */
export const COMPOSER_TOOLS: readonly (Tool | ToolHandlers)[] = [
  {
    route: "commands-ui",
    title: "RP Commands",
    subtitle: "Hidden director notes for the next reply.",
    parent: "chat",
    screen: { module: lazyModule(async () => (await import("./rp-commands")).rpCommands) },
  },
  { route: "research", ...research },
  { route: "research/", ...research },
  {
    actions: {
      commands: plusMenu,
      "take-back-commands": takeBackCommands,
      "hidden-command": ({ navigate }) => navigate("commands-ui"),
      "research-help": (app, ...press) => showTextAction("Search the Web", researchTexts(app).help)(app, ...press),
      "web-search": ({ navigate }) => navigate("research"),
      "web-research": ({ navigate }) => navigate("research"),
    },
  },
];
