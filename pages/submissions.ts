/*
 * Runs the submissions page, with the submission policy listed before the page component that
 * follows it.
 */
import { runPage } from "../src/page/run";
import { submissionPolicy } from "../src/library/submissions/policy";
import { submissionsPage } from "../src/library/submissions/submissions-page";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [submissionPolicy, submissionsPage] }));
