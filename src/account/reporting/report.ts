import { isUuid } from "../../kit/ids";
import { textOf } from "../../kit/read";
import type { ContentComplaint } from "../../service/support";

/** Another member's public character or scenario, as described by the page that shows it. */
export interface ReportableContent {
  id?: unknown;
  kind?: unknown;
  title?: unknown;
  name?: unknown;
  /** Must be "public", in lower case. The service's own rows have "Public". */
  visibility?: unknown;
  ownedByUser?: unknown;
}

export interface ContentReport {
  contentId: string;
  kind: string;
  reason: string;
  explanation: string;
  /** The same for every attempt from one dialog. */
  requestId: string;
}

/** Sends reports to the staff who review them. A report counts as received only if there is a receipt. */
export interface ContentReportAdapter {
  submit(report: ContentReport): unknown;
}

/** Value, label, and the service's own name for the reason. */
export const REASONS = [
  ["harassment", "Harassment or hateful content", "hate_harassment"],
  ["sexual", "Inappropriate sexual content", "prohibited_adult_content"],
  ["violence", "Violence or harmful content", "illegal_content"],
  ["spam", "Spam or misleading content", "other"],
  ["rights", "Copyright or impersonation", "copyright_ip"],
  ["other", "Other", "other"],
] as const;

export const serverReason = (reason: string): ContentComplaint["reason"] =>
  REASONS.find(([value]) => value === reason)?.[2] ?? "other";

export const isReportable = ({ kind, visibility, ownedByUser }: ReportableContent): boolean =>
  (kind === "character" || kind === "scenario") && visibility === "public" && ownedByUser !== true;

/** Samples and previews have ids of their own, which the service doesn't know. */
export const isKnownToService = ({ id }: ReportableContent): boolean => isUuid(id);

export const titleOf = ({ title, name }: ReportableContent): string =>
  textOf(title) || textOf(name) || "Public content";
