/*
 * Runs the standard page with the creations page, and adds the part for resuming a start after the
 * transport.
 */
import { runPage } from "../src/page/run";
import { creationsPage } from "../src/creators/creations/creations-page";
import { resumeOwnStart } from "../src/creators/playing/resume-start";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [creationsPage], afterTransport: [resumeOwnStart] }));
