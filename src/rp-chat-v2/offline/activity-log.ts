import { newId } from "../../kit/ids";
import type { Fields } from "../../kit/read";
import type { OfflineData } from "./story-records";

/** Adds a change to the story's log, the newest first. Pictures are left out, since they would fill the device. */
export function noteActivity(
  data: OfflineData,
  type: string,
  before: unknown,
  after: unknown,
  extra: Fields = {},
): void {
  const row = { id: newId(), at: new Date().toISOString(), type, actor: "User", before, after, status: "committed" };
  data.activity = [withoutPictures({ ...row, ...extra }), ...data.activity];
}

const withoutPictures = (row: Fields): Fields =>
  JSON.parse(
    JSON.stringify(row, (_name, value: unknown) =>
      typeof value === "string" && value.startsWith("data:") ? "<local image>" : value,
    ),
  ) as Fields;
