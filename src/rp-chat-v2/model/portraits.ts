import { textOf } from "../../kit/read";
import type { RpData } from "./story-data";

type Pictured = Pick<RpData, "portraits" | "cast">;

/** What the story shows of somebody: the picture chosen for it, else the one with which they came into it. */
export const portraitOf = ({ portraits, cast }: Pictured, id: string): string =>
  portraits[id] || textOf(cast.find((member) => member.id === id)?.image_url);

/** An empty address takes both pictures away. */
export function putPortrait(data: Pictured, id: string, address: string): void {
  const { [id]: _before, ...others } = data.portraits;
  data.portraits = address ? { ...others, [id]: address } : others;
  if (!address) {
    data.cast = data.cast.map((member) =>
      member.id === id && member.image_url ? { ...member, image_url: "" } : member,
    );
  }
}
