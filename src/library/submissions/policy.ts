import { publish } from "../../kit/publish";

/** Wordings of the review, by what the service calls them. */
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

/** What the review allows just now. The page only offers it; the service decides. */
export type SubmissionPolicy = Record<SubmissionAction, boolean> & {
  /** What is published, or being looked at, stays as it is: an edit makes a revision beside it. */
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
