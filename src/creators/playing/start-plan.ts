import type { ContentItem } from "../../backend/transport/records";
import { isUuid } from "../../kit/ids";
import { type Fields, looseTextOf, recordOf, recordsOf } from "../../kit/read";
import { idsIn } from "../scenario/sheets";
import { isShortNumber } from "../shared/is-draft-of";
import { idsAfterSave, type PeopleIds } from "./people-ids";

/**
 * What has to be done before the service can start a scenario with its whole cast. The service only knows people by
 * their ids in the account.
 */
export interface StartPlan {
  /** Account ids of people who may still have an older id in the scenario. */
  ids: PeopleIds;
  /** The member's own characters that only this device has. */
  unsaved: readonly Fields[];
  /** Names of samples in the cast, which are never in an account. */
  samples: readonly string[];
  /** Names of people who are only on another device, if the scenario has noted them. */
  onOtherDevices: readonly string[];
}

/** `library` is the device's own, `account` the member's creations, as far as they are known. */
export function planStart(scenario: Fields, library: readonly Fields[], account: readonly ContentItem[]): StartPlan {
  const characters = account.filter(({ kind }) => kind === "character");
  const ids = new Map(
    characters.flatMap((saved) => {
      const former = looseTextOf(draftOf(saved).id);
      return isNumber(former) && !library.some((row) => looseTextOf(row.id) === former && !isSaved(row, saved))
        ? [[former, saved.id] as const]
        : [];
    }),
  );
  for (const [former, id] of idsAfterSave(library)) ids.set(former, id);

  // Ids from the service are UUIDs. Numbers are given out by each device.
  const isKnown = (id: string) => ids.has(id) || isUuid(id) || library.some((row) => row.id === id);
  const open = idsIn(scenario.cast_character_ids).filter((id) => !isKnown(id));
  const known = open.map((id) => library.find((row) => looseTextOf(row.id) === id)).filter((row) => row !== undefined);
  const noted = recordsOf(recordOf(scenario.profile).key_characters);
  return {
    ids,
    unsaved: known.filter(({ ownedByUser }) => ownedByUser === true),
    samples: known.filter(({ ownedByUser }) => ownedByUser !== true).map(nameOf),
    onOtherDevices: open
      .filter((id) => !known.some((row) => looseTextOf(row.id) === id))
      .map((id) => nameOf(noted.find((person) => looseTextOf(person.id) === id) ?? {})),
  };
}

const draftOf = ({ payload }: ContentItem): Fields => recordOf(recordOf(payload).creatorDraft);

const nameOf = ({ name, title }: Fields): string => looseTextOf(name) || looseTextOf(title);

const isNumber = (id: string): boolean => /^\d+$/.test(id);

const isSaved = (row: Fields, saved: ContentItem): boolean =>
  row.ownedByUser === true && (!isShortNumber(row.id) || nameOf(row).trim() === saved.title.trim());
