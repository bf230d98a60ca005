import { type Fields, isRecord, recordOf, recordsOf } from "../../kit/read";

/*
 * Saved drafts of scenarios aren't synced. But when two devices have changed the same scenario, all devices must have
 * both versions. So the one that isn't in the account becomes a row of the synced list of scenarios. Its status is
 * "draft".
 */

export const isKeptScenario = ({ status, creatorDraft }: Fields): boolean =>
  status === "draft" && isRecord(creatorDraft);

export const keptScenario = (draft: Fields): Fields => ({
  id: draft.id,
  status: "draft",
  // Older versions of the app need this to open the row as a draft.
  creatorVersion: "unified-v1",
  title: draft.title,
  description: draft.description,
  image: draft.image,
  creatorDraft: draft,
});

/** Returns the drafts in the list of scenarios. Older versions of the app rename only the row. */
export const keptScenariosIn = (list: unknown): Fields[] =>
  recordsOf(list).flatMap((row) =>
    isKeptScenario(row) ? [{ ...recordOf(row.creatorDraft), id: row.id, title: row.title }] : [],
  );

/** Returns the list of scenarios with these drafts instead of those that it had. */
export const withKeptScenarios = (list: unknown, drafts: readonly Fields[]): Fields[] => [
  ...recordsOf(list).filter((row) => !isKeptScenario(row)),
  ...drafts.map(keptScenario),
];
