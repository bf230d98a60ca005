import { BIBLE, GROUPS } from "../model/categories";

/** Two screens that no longer exist; whoever still has their address finds continuity instead. */
const MOVED = new Set(["suggestions", "needs-attention"]);

export const keptRoute = (route: string): string => (MOVED.has(route) ? "group/vesk" : route);

export const routeOfHash = (hash: string): string => hash.slice(2) || "chat";
export const hashOfRoute = (route: string): string => `#/${route}`;

const TITLES = new Map([
  ["control", "RP Control Centre"],
  ["scene", "Scenario & Current Scene"],
  ["scenes", "Scene Manager"],
  ["on-scene", "On Scene"],
  ["date", "Date & Timeline"],
  ["flow", "Scene Flow"],
  ["persona", "Playing As"],
  ["cast", "Live Cast & Characters"],
  ["relationships", "Live Relationships"],
  ["pictures", "Pictures & Avatars"],
  ["bible", "World Bible"],
  ["memories", "Memories"],
  ["timeline", "Timeline & Events"],
  ["knowledge", "Knowledge & Theories"],
  ["imports", "Imported RP History"],
  ["activity", "Continuity Activity"],
  ["pov", "POV & Narration"],
  ["ai", "AI & Generation"],
  ["models", "Available Models"],
  ["context", "Active Context"],
  ["advanced", "Advanced Generation Settings"],
  ["management", "RP Management"],
  ["start", "Start a story"],
  ["lab", "Preview tools"],
  ["references", "Design references"],
]);

/** What the header of a tool screen says. A group or World Bible category that doesn't exist has no title. */
export function title(route: string): string {
  const [room = "", rest] = split(route);
  if (rest !== undefined && room === "group") return GROUPS.find(({ id }) => id === rest)?.name ?? "";
  if (rest !== undefined && room === "bible") return /^\d+$/.test(rest) ? (BIBLE[Number(rest)] ?? "") : "";
  return TITLES.get(route) ?? "RP Chat";
}

/** Where Back leads. */
export function parent(route: string): string {
  if (route === "control" || route === "start") return "chat";
  if (route.startsWith("group/")) return "control";
  if (route.startsWith("bible/")) return "bible";
  const group = GROUPS.find(({ links }) => links.some(([linked]) => linked === route));
  return group ? `group/${group.id}` : "control";
}

/** `bible/3` is the room `bible` with the rest `3`; a route without a slash has no rest. */
function split(route: string): [room: string, rest?: string] {
  const at = route.indexOf("/");
  return at < 0 ? [route] : [route.slice(0, at), route.slice(at + 1)];
}
