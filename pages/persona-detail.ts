/*
 * Runs the persona detail page. After the transport it also passes two ways to resume a story
 * start to a check for the member's persona.
 */
import { runPage } from "../src/page/run";
import { resumeOwnStart } from "../src/creators/playing/resume-start";
import { standardPage } from "../src/page/standard-page";
import { personaDetail } from "../src/personas/pages/persona-detail";
import { ifMemberHasPersona, resumeWantedStart } from "../src/start-story/wanted-start";

runPage(
  standardPage({ page: [personaDetail], afterTransport: [ifMemberHasPersona(resumeWantedStart, resumeOwnStart)] }),
);
