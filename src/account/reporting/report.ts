import { isUuid } from "../../kit/ids";
import { textOf } from "../../kit/read";
import type { ContentComplaint } from "../../service/support";

/** Somebody else's public character or scenario, as the pages that show it hand it over. */
export interface ReportableContent {
  id?: unknown;
  kind?: unknown;
  title?: unknown;
  name?: unknown;
  /** Must be "public"; the service's own rows say "Public". */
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

/** Hands reports to whoever reviews them. A report counts as received only with a receipt. */
export interface ContentReportAdapter {
  submit(report: ContentReport): unknown;
}

/** Value, label, and what the service calls it. */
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
