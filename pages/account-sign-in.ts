import { accountRoutes } from "../src/account/connected/routes";
import { connectedScreens } from "../src/account/connected/screens";
import { accountPage, runPage } from "../src/page/run";

runPage(accountPage({ afterTransport: [connectedScreens(), accountRoutes] }));
