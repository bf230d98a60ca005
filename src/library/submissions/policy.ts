import { publish } from "../../kit/publish";

/** What members read for each state of a review, by the service's name for it. */
export const statuses: Readonly<Record<string, string>> = {
  pending_review: "Pending Review",
  changes_requested: "Changes Requested",
  update_pending: "Update Pending",
  published: "Approved / Published",
  approved: "Approved / Published",
  rejected: "Rejected",
};

export interface ReviewFacts {
  status?: unknown;
  revisionPermitted?: unknown;
  appealPermitted?: unknown;
}

export type SubmissionAction = "view" | "edit" | "resubmit" | "appeal";

/**
 * What the member can do with a submission now. This only decides which buttons are shown: the service has the last
 * word.
 */
export type SubmissionPolicy = Record<SubmissionAction, boolean> & {
  /** Whether an edit makes a separate revision: a version that is published or under review isn't changed. */
  requiresRevision: boolean;
};

export function policy(submission: ReviewFacts, verified: boolean): SubmissionPolicy {
  const is = (...named: string[]) => named.includes(String(submission.status));
  const mayRevise = is("rejected") && submission.revisionPermitted === true;
  return {
    requiresRevision: is("published", "approved", "update_pending", "pending_review"),
    view: verified,
    edit: verified && (is("changes_requested", "published", "approved") || mayRevise),
    resubmit: verified && is("changes_requested"),
    appeal: verified && is("rejected") && submission.appealPermitted === true,
  };
}

const submissionView = { statuses, policy } as const;

declare global {
  interface Window {
    RerozoraSubmissionView?: typeof submissionView;
  }
}

export function submissionPolicy(): void {
  publish("RerozoraSubmissionView", submissionView);
}
