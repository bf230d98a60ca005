import { runPage } from "../src/page/run";
import { signInPage } from "../src/account/sign-in-page/page";
import { progressPanel } from "../src/backend/progress/panel";
import { takeReturnCode } from "../src/backend/transport/return-code";
import { edgeSwipe } from "../src/chrome/back/edge-swipe";
import { iconRegistry } from "../src/chrome/icons/registry";
import { themedSelects } from "../src/chrome/menus/themed-selects";
import { legalDocumentTexts } from "../src/legal-center/sign-up-texts";
import { CONNECTION } from "../src/page/groups/connection";
import { FOUNDATION } from "../src/page/groups/foundation";
import { TRANSPORT } from "../src/page/groups/transport";

// Where visitors sign in, and where providers bring them back: nothing here needs a member yet.
runPage([
  takeReturnCode,
  ...FOUNDATION,
  ...CONNECTION,
  progressPanel,
  legalDocumentTexts,
  signInPage,
  edgeSwipe,
  themedSelects,
  iconRegistry,
  ...TRANSPORT,
]);
