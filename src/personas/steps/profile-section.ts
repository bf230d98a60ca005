import type { SheetGroup } from "../../creators/shared/person-sheet";
import type { FormField } from "../../creators/shared/record-form";
import { type GroupFields, type Section, sheetRows } from "../../creators/shared/step-cards";
import { inAllPlaces } from "../persona-record";

/** A section of fields that all belong to one group of the persona's profile. */
export const profileSection = <Group extends SheetGroup>(
  group: Group,
  title: string,
  caption: string,
  asked: GroupFields<Group>,
  all: Partial<FormField> = { limit: 4000 },
): Section => ({ title, caption, rows: sheetRows("profile", group, asked, all).map(inAllPlaces) });
