import { safetyPage } from "../src/account/safety/safety-page";
import { safetyScreen } from "../src/account/safety/safety-screen";
import { accountPage, runPage } from "../src/page/run";

runPage(accountPage({ afterTransport: [safetyScreen, safetyPage] }));
