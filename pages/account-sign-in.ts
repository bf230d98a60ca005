import { accountRoutes } from "../src/account/account-sign-in/routes";
import { connectedScreens } from "../src/account/account-sign-in/screens";
import { accountPage, runPage } from "../src/page/run";

runPage(accountPage({ afterTransport: [connectedScreens(), accountRoutes] }));
