/*
 * Shows the story's activity log in its module and connects that module to the app's navigation.
 * Rows of the story go through `dataOf` and `eventOf`, which derive a kind, a summary and links
 * from loosely typed fields. The same conversion runs at mounting and at each update, so the
 * module never reads the story's rows itself.
 */
import { type Fields, looseTextOf, textOf } from "../../kit/read";
import type { RpChatApp } from "../app/app-types";
import { ACTIVITY_HISTORY, listView } from "../app/list-views";
import type { Mount } from "../app/tool";
import { withIds } from "../model/rows";
import type { ActivityKind } from "../modules/vesk-activity/records";
import { activityModule, mountVeskActivity } from "../modules/vesk-activity/vesk-activity";
import { peopleOf } from "./people";

/** The log of what has changed in the story, by the AI or by the member. */
export const activityHost: Mount = (app, place) => {
  activityModule();
  const module = mountVeskActivity(place, {
    ...dataOf(app),
    showShell: false,
    list: listView(app, "activity"),
    onBack: () => app.navigate("group/vesk"),
    onOpenEntry: ({ kind }) => app.navigate(ROUTES.get(kind) ?? kind),
    // Without a registered "source" action, this does nothing. The id is the variant that
    // `eventOf` put into `sources`.
    onOpenSource: ({ id }) => void app.tools.action("source")?.(app, [id, ""], null),
  });
  const disclosure = place.closest("details");
  // Outside a `details` element, `disclosure` is null and the list is kept as closed.
  const keepOpen = () => listView(app, ACTIVITY_HISTORY).keep({ isOpen: disclosure?.open === true });
  disclosure?.addEventListener("toggle", keepOpen);
  // Stores the state at mounting too, since the listener only reports later toggles.
  keepOpen();
  return { update: () => module.updateData(dataOf(app)), destroy: module.destroy };
};

/**
 * Only kinds whose route has another name are listed. Others serve as the route themselves:
 * "timeline" leads to "timeline".
 */
const ROUTES = new Map([
  ["memory", "memories"],
  ["world_bible", "bible"],
  ["import", "imports"],
]);

const dataOf = ({ model: { data } }: RpChatApp) => {
  // Lets `eventOf` drop an entity that is not the id of a cast member.
  const cast = new Set(data.cast.map(({ id }) => id));
  return { people: peopleOf(data), events: withIds(data.activity, "activity").map((row) => eventOf(row, cast)) };
};

/** Finds the kind of a log entry by the words in its type. The first match counts. */
const KINDS: readonly (readonly [words: RegExp, kind: ActivityKind])[] = [
  [/knowledge|theor/i, "knowledge"],
  [/memor/i, "memory"],
  [/bible|cast|character|relationship/i, "world_bible"],
  [/time|(^|[^p])date/i, "timeline"],
  [/import/i, "import"],
  [/reply|chat|message/i, "chat"],
];

const LINKS = new Map<ActivityKind, string>([
  ["memory", "Open Memories"],
  ["world_bible", "Open World Bible"],
  ["import", "Open Imported RP History"],
  ["timeline", "Open timeline"],
  ["knowledge", "Open knowledge"],
]);

function eventOf(row: Fields, cast: ReadonlySet<string>): Fields {
  const named = textOf(row.type);
  // Order matters: "relationship memory" fits two patterns and becomes "memory". "State update"
  // fits none, because a "date" after a "p" doesn't count as a time, and becomes "system".
  const type = KINDS.find(([words]) => words.test(named))?.[1] ?? "system";
  const isGone = row.status === "source-removed";
  const source = looseTextOf(row.sourceVariantId) || looseTextOf(row.variantId);
  // Undefined for "chat" and "system", whose entries then get an empty list of links.
  const link = LINKS.get(type);
  const summary = row.actor === "AI" ? "Recorded continuity update." : "Manual change recorded.";
  return {
    id: row.id,
    at: row.at,
    type,
    status: isGone ? "skipped" : row.status,
    title: named || "Activity",
    summary: isGone ? "Source is no longer part of the active story." : summary,
    private: row.private === true || row.isPrivate === true,
    characterIds: cast.has(looseTextOf(row.entity)) ? [looseTextOf(row.entity)] : [],
    sources: source ? [{ id: source, label: "Story source", kind: "message" }] : [],
    links: link ? [{ id: type, label: link, kind: type }] : [],
  };
}
