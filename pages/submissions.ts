import { submissionPolicy } from "../src/library/submissions/policy";
import { submissionsPage } from "../src/library/submissions/submissions-page";
import { runPage } from "../src/page/run";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [submissionPolicy, submissionsPage] }));
