import { progressPanel } from "../src/backend/progress/panel";
import { creatorPicture } from "../src/creators/shared/picture-card";
import { relatedSetup } from "../src/creators/shared/related-setup";
import { runPage, standardPage } from "../src/page/run";
import { personaCreator } from "../src/persona-components/creator/creator";
import { personaSteps } from "../src/persona-components/steps/all-steps";

const components = standardPage({ page: [...personaSteps, creatorPicture, relatedSetup, personaCreator] });
// Nothing here runs in the background of the server.
runPage(components.filter((component) => component !== progressPanel));
