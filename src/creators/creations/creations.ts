import { CHARACTER_LIBRARY_KEY } from "../../device/character-library";
import { pictureAddress } from "../../kit/address";
import { type Fields, recordOf, recordsOf, textOf } from "../../kit/read";
import { portraitStyle } from "../../kit/sample-portrait";
import { readJson, type Store } from "../../kit/storage";
import { SCENARIOS_KEY } from "../scenario/draft";

/** A character or scenario that the member has saved privately, as this device knows it. */
export interface Creation {
  kind: "character" | "scenario";
  title: string;
  /** The style of its picture's place; empty for a scenario without a cover. */
  picture: string;
  row: Fields;
}

/** Samples and unfinished scenarios are none of them. */
export const creationsOn = (device: Store): Creation[] => [
  ...readJson(device, SCENARIOS_KEY, recordsOf)
    .filter(({ status }) => status === "saved")
    .map((row) => creationOf("scenario", row, pictureAddress(row.image) && portraitStyle(row))),
  ...readJson(device, CHARACTER_LIBRARY_KEY, (library) => recordsOf(recordOf(library).characters))
    .map((row, portrait) => creationOf("character", row, portraitStyle({ image: row.image, portrait })))
    .filter(({ row }) => row.ownedByUser === true),
];

const creationOf = (kind: Creation["kind"], row: Fields, picture: string): Creation => ({
  kind,
  title: textOf(row.title) || textOf(row.name) || textOf(row.description).slice(0, 60) || `Untitled ${kind}`,
  picture,
  row,
});
