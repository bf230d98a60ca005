import type { Action, FileChosen, FormWriter, Mount, Tool, ToolHandlers } from "./tool";

/** All tools of a build, and how to find them by the names on the page. */
export interface Toolbox {
  /** The tool of a route, and the rest of the route, which its screen receives. */
  at(route: string): { tool: Tool; rest: string } | undefined;
  title(route: string): string;
  subtitle(route: string): string;
  /** Where Back leads. */
  parent(route: string): string;
  /** The route whose screen shows this one: a module may also show the routes below its own. */
  screen(route: string): string;
  /** The route above this one, if a tool has it: `bible` for `bible/3`. */
  listAbove(route: string): string | null;
  action(name: string): Action | undefined;
  form(id: string): { write: FormWriter; rest: string } | undefined;
  file(id: string): FileChosen | undefined;
  module(name: string): Mount | undefined;
}

export function toolboxOf(list: readonly (Tool | ToolHandlers)[]): Toolbox {
  const tools = new Map<string, Tool>();
  const actions = new Map<string, Action>();
  const forms = new Map<string, FormWriter>();
  const files = new Map<string, FileChosen>();
  const modules = new Map<string, Mount>();
  for (const each of list) {
    if ("route" in each) tools.set(each.route, each);
    for (const [name, action] of Object.entries(each.actions ?? {})) actions.set(name, action);
    for (const [id, write] of Object.entries(each.forms ?? {})) forms.set(id, write);
    for (const [id, use] of Object.entries(each.files ?? {})) files.set(id, use);
    for (const [name, mount] of Object.entries(each.modules ?? {})) modules.set(name, mount);
  }

  const at: Toolbox["at"] = (route) => {
    const own = tools.get(route);
    if (own) return { tool: own, rest: "" };
    const slash = route.indexOf("/") + 1;
    const tool = slash ? tools.get(route.slice(0, slash)) : undefined;
    return tool && { tool, rest: route.slice(slash) };
  };
  const listAbove = (route: string): string | null => {
    const list = route.slice(0, Math.max(0, route.lastIndexOf("/")));
    return at(list) ? list : null;
  };
  const screen = (route: string): string => {
    const list = listAbove(route);
    return list !== null && at(list)?.tool.screen === at(route)?.tool.screen ? screen(list) : route;
  };

  const textFor = (words: Tool["subtitle"], rest: string) => (typeof words === "function" ? words(rest) : words);

  return {
    at,
    screen,
    listAbove,
    title(route) {
      const found = at(route);
      return found ? (textFor(found.tool.title, found.rest) ?? "") : "RP Chat";
    },
    subtitle(route) {
      const found = at(route);
      return textFor(found?.tool.subtitle, found?.rest ?? "") ?? "";
    },
    parent: (route) => listAbove(route) ?? at(route)?.tool.parent ?? "control",
    action: (name) => actions.get(name),
    form(id) {
      const own = forms.get(id);
      if (own) return { write: own, rest: "" };
      const slash = id.indexOf("/") + 1;
      const write = forms.get(id.slice(0, slash));
      return write && { write, rest: id.slice(slash) };
    },
    file: (id) => files.get(id),
    module: (name) => modules.get(name),
  };
}
