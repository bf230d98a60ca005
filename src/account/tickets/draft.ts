import { recordOf, textOf } from "../../kit/read";
import { deviceStore, readJson, writeJson } from "../../kit/storage";

/** The unsent ticket. It belongs to the member: their data leaves the device's ordinary keys when they do. */
export interface TicketDraft {
  subject: string;
  category: string;
  details: string;
}

const DRAFT_KEY = "rerozora-support-draft";

export const storedDraft = (): TicketDraft =>
  readJson(deviceStore, DRAFT_KEY, (value) => {
    const { subject, category, details } = recordOf(value);
    return { subject: textOf(subject), category: textOf(category), details: textOf(details) };
  });

export const keepDraft = (draft: TicketDraft): boolean => writeJson(deviceStore, DRAFT_KEY, draft);

export const forgetDraft = (): boolean => deviceStore.remove(DRAFT_KEY);
