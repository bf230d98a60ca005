import { accountRoutes } from "../src/account/account-sign-in/routes";
import { connectedScreens } from "../src/account/account-sign-in/screens";
import { accountPage } from "../src/page/account-page";
import { runPage } from "../src/page/run";

runPage(accountPage(connectedScreens(), accountRoutes));
