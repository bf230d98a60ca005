/*
 * Checks the two pure steps behind the submissions page: what policy allows for a status, and
 * which raw items readSubmissions keeps.
 */
import { expect, it } from "vitest";
import { policy } from "./policy";
import { readSubmissions } from "./submissions";

// Expected names follow the order of policy's result, with "revision" last. Permissions must be
// exactly true, so "true" and 1 grant nothing.
it.each([
  [{ status: "pending_review" }, "view revision"],
  [{ status: "changes_requested" }, "view edit resubmit"],
  [{ status: "update_pending" }, "view revision"],
  [{ status: "published" }, "view edit revision"],
  [{ status: "approved" }, "view edit revision"],
  [{ status: "rejected", revisionPermitted: "true", appealPermitted: 1 }, "view"],
  [{ status: "rejected", revisionPermitted: true, appealPermitted: true }, "view edit appeal"],
  [{ status: "constructor" }, "view"],
])("%j allows: %s", (submission, allowed) => {
  const { requiresRevision, ...actions } = policy(submission, true);
  const named = Object.entries({ ...actions, revision: requiresRevision }).filter(([, is]) => is);
  expect(named.map(([name]) => name).join(" ")).toBe(allowed);
  expect(policy(submission, false)).toMatchObject({ view: false, edit: false, resubmit: false, appeal: false });
});

// The numeric id and the unknown type drop their items. The third stays, but loses its http
// picture and unreadable date, and its version becomes text.
it("keeps only what it can show", () => {
  const items = [
    { id: 7, type: "scenario" },
    { id: "w", type: "world" },
    { id: "a", type: "character", image: "http://example.com/a.png", updatedAt: "never", version: 2 },
  ];
  expect(readSubmissions(items)).toMatchObject([{ id: "a", image: "", date: "", version: "2" }]);
  expect(readSubmissions({ items })).toEqual([]);
});
