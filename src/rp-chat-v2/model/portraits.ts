import { textOf } from "../../kit/read";
import type { RpData } from "./story-data";

type Pictured = Pick<RpData, "portraits" | "cast">;

/** The picture of a person in this story: the one that was chosen here, or else the one that they came with. */
export const portraitOf = ({ portraits, cast }: Pictured, id: string): string =>
  portraits[id] ?? textOf(cast.find((member) => member.id === id)?.image_url);

/** With an empty address, the story shows initials, even if the person came with a picture. */
export function putPortrait(data: Pick<RpData, "portraits">, id: string, address: string): void {
  data.portraits = { ...data.portraits, [id]: address };
}
