import { textOf } from "../../kit/read";
import type { RpData } from "./story-data";

type Pictured = Pick<RpData, "portraits" | "cast">;

/** What the story shows of somebody: the picture chosen for it, else the one with which they came into it. */
export const portraitOf = ({ portraits, cast }: Pictured, id: string): string =>
  portraits[id] ?? textOf(cast.find((member) => member.id === id)?.image_url);

/** An empty address chooses none: they keep the picture with which they came, and the story shows their initials. */
export function putPortrait(data: Pick<RpData, "portraits">, id: string, address: string): void {
  data.portraits = { ...data.portraits, [id]: address };
}
