/** What a member is told when another device has changed the same creation. */
export type News = "" | "newer" | "replaced" | "differs" | "kept" | "no-room";

export const NEWS: Record<News, string> = {
  "": "",
  newer: "A newer version from another device is now open.",
  replaced: "A newer version from another device is now open. Yours is in My Drafts.",
  differs: "Another device has saved a newer version. If you save yours, the other one goes to My Drafts.",
  kept: "Another device had saved a different version, which is now in My Drafts.",
  "no-room":
    "Another device has saved a newer version, but this device doesn’t have enough space for both. Delete something in My Drafts, then try again.",
};
