import { runPage } from "../src/page/run";
import { FOR_HOSTS } from "../src/creators/shared/for-hosts";
import { CONNECTION } from "../src/page/groups/connection";
import { ENHANCEMENTS } from "../src/page/groups/enhancements";
import { FOUNDATION } from "../src/page/groups/foundation";
import { FRAME } from "../src/page/groups/frame";
import { TRANSPORT } from "../src/page/groups/transport";
import { personaCreator } from "../src/personas/creator/creator";
import { personaSteps } from "../src/personas/steps/all-steps";

// A standard page without the progress panel, because the server does nothing in the background for it.
runPage([
  ...FOUNDATION,
  ...CONNECTION,
  ...personaSteps,
  ...FOR_HOSTS,
  personaCreator,
  ...FRAME,
  ...ENHANCEMENTS,
  ...TRANSPORT,
]);
