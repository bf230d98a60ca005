import { safetyPage } from "../src/account/safety/safety-page";
import { safetyScreen } from "../src/account/safety/safety-screen";
import { accountPage } from "../src/page/account-page";
import { runPage } from "../src/page/run";

runPage(accountPage(safetyScreen, safetyPage));
