import { pictureAddress } from "../../kit/address";
import { type Fields, recordOf, recordsOf, textOf } from "../../kit/read";
import { readJson, type Store } from "../../kit/storage";
import { CHARACTER_LIBRARY_KEY } from "../../library/character-library";
import { SCENARIOS_KEY } from "../scenario/draft";

/** A character or scenario that the member has saved privately, as this device knows it. */
export interface Creation {
  kind: "character" | "scenario";
  title: string;
  image: string;
  row: Fields;
}

/** Samples and unfinished scenarios are none of them. */
export const creationsOn = (device: Store): Creation[] => [
  ...readJson(device, SCENARIOS_KEY, recordsOf)
    .filter(({ status }) => status === "saved")
    .map((row) => creationOf("scenario", row)),
  ...readJson(device, CHARACTER_LIBRARY_KEY, (library) => recordsOf(recordOf(library).characters))
    .filter(({ ownedByUser }) => ownedByUser === true)
    .map((row) => creationOf("character", row)),
];

const creationOf = (kind: Creation["kind"], row: Fields): Creation => ({
  kind,
  title: textOf(row.title) || textOf(row.name) || textOf(row.description).slice(0, 60) || `Untitled ${kind}`,
  image: pictureAddress(row.image),
  row,
});
