import { isBasedOn, writtenAt } from "../../backend/cloud-sync/versions";
import type { ContentItem } from "../../backend/transport/records";
import { CHARACTER_LIBRARY_KEY } from "../../device/character-library";
import { type Fields, looseTextOf, recordOf, recordsOf, textOf } from "../../kit/read";
import { readJson, type Store } from "../../kit/storage";
import { characterDesk } from "../character/draft";
import { keepCharacter, storedCharacter } from "../character/stored";
import { SCENARIOS_KEY, scenarioDesk, storedScenario } from "../scenario/draft";
import { keepScenario } from "../scenario/save";
import { type AccountCreation, privateCreations } from "../shared/account-creation";
import type { CreationKind } from "../shared/methods";
import { accountId } from "../shared/private-save";

/** A character or scenario that the member has saved privately. */
export interface OwnCreation {
  id: string;
  kind: CreationKind;
  title: string;
  image: string;
  /** Whether the account has it. Before the account has answered, the device's list says so. */
  isSaved: boolean;
  /** The account's version, when this device's list has none or an older one. */
  newer: AccountCreation | null;
  /** The device's row, or the account's version when the device has none. */
  row: Fields;
}

/**
 * All that the member has made, each once: what the account has (`items`, null until it has answered), and what only
 * this device has. The device's list comes first, so that no card moves when the answer arrives.
 */
export function creationsOf(device: Store, items: readonly ContentItem[] | null): OwnCreation[] {
  const known = new Set(items?.map(({ id }) => id));
  const saved = new Map(privateCreations(items ?? []).map((creation) => [creation.id, creation]));

  function listed(kind: CreationKind, rows: readonly Fields[], isShown: (row: Fields) => boolean): OwnCreation[] {
    const here = new Set(rows.map(({ id }) => looseTextOf(id)));
    const elsewhere = [...saved.values()].filter(({ id, item_type }) => item_type === kind && !here.has(id)).reverse();
    return [...rows, ...elsewhere].flatMap((row) => {
      const id = looseTextOf(row.id);
      const own = saved.get(id);
      if (!own && (known.has(id) || !isShown(row))) return [];
      const newer = own && isOlder(row, own) ? own : null;
      const isSaved = items ? own !== undefined : accountId(row) !== "";
      return { id, kind, ...looksOf(kind, newer ?? row), isSaved, newer, row };
    });
  }

  const scenarios = readJson(device, SCENARIOS_KEY, recordsOf);
  const characters = readJson(device, CHARACTER_LIBRARY_KEY, (library) => recordsOf(recordOf(library).characters));
  // Leaves out samples and unfinished scenarios.
  return [
    ...listed("scenario", scenarios, ({ status }) => status === "saved"),
    ...listed("character", characters, ({ ownedByUser }) => ownedByUser === true),
  ];
}

/**
 * Opens a creation in its creator, in its newest version. Creators open what is in the device's list, so the account's
 * version is stored there first. Returns false if the device has no room.
 */
export function openCreation(device: Store, { kind, id, newer, row }: OwnCreation): boolean {
  const { desk, keep, stored } = ON_DEVICE[kind];
  if (newer && !(desk(device).keepReplacedRow(newer) && keep(device, newer))) return false;
  return desk(device).edit(stored(device, { id }) ?? row);
}

const ON_DEVICE = {
  character: { desk: characterDesk, keep: keepCharacter, stored: storedCharacter },
  scenario: { desk: scenarioDesk, keep: keepScenario, stored: storedScenario },
};

/**
 * Whether the account's version is shown instead of the device's row. The row can be newer, for example if another tab
 * has saved since the account was asked. If the two have forked, the one that was written last is shown.
 */
function isOlder(row: Fields, saved: AccountCreation): boolean {
  const [here, there] = [recordOf(row.creatorDraft), saved.creatorDraft];
  if (row === saved) return true;
  if (writtenAt(here) === writtenAt(there)) return textOf(row.image) !== textOf(saved.image);
  return !isBasedOn(here, there) && (isBasedOn(there, here) || writtenAt(here) < writtenAt(there));
}

const looksOf = (kind: CreationKind, { image, title, name, description }: Fields) => ({
  title: textOf(title) || textOf(name) || textOf(description).slice(0, 60) || `Untitled ${kind}`,
  image: textOf(image),
});
