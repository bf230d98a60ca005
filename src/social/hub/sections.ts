/** The hub's four sections, each with the view that it opens, and which section every view belongs to. */
export const SECTIONS = [
  ["Feed", "feed"],
  ["Messages", "messages"],
  ["Discover", "discover"],
  ["Alerts", "notifications"],
] as const;

export type RootView = (typeof SECTIONS)[number][1];

const SECTION_OF = {
  feed: "feed",
  creation: "feed",
  messages: "messages",
  requests: "messages",
  "new-message": "messages",
  "group-new": "messages",
  thread: "messages",
  "group-info": "messages",
  discover: "discover",
  profile: "discover",
  "edit-profile": "discover",
  followers: "discover",
  following: "discover",
  privacy: "discover",
  "follow-requests": "discover",
  blocked: "discover",
  notifications: "notifications",
  "notification-prefs": "notifications",
} as const satisfies Record<string, RootView>;

export type ViewName = keyof typeof SECTION_OF;

/** Any other name shows the feed. */
export const viewNamed = (name: string | null | undefined): ViewName =>
  name && Object.hasOwn(SECTION_OF, name) ? (name as ViewName) : "feed";

export const sectionOf = (view: ViewName): RootView => SECTION_OF[view];

export const isRoot = (view: ViewName): boolean => SECTION_OF[view] === view;
