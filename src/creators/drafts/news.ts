/** What members hear of other devices. */
export type News = "" | "newer" | "differs" | "kept" | "no-room";

export const NEWS: Record<News, string> = {
  "": "",
  newer: "A newer version was saved on another device. It is open here now.",
  differs: "Another device has saved a newer version. If you save yours, the other one goes to My Drafts.",
  kept: "Another device had saved a newer version in the meantime. Yours is saved, and the other one is in My Drafts.",
  "no-room": "Another device has saved a newer version, and this device has no room to keep both.",
};
