/*
 * Runs an account page from the sign-in screens, which are created by a call here, their routes
 * and themed selects.
 */
import { runPage } from "../src/page/run";
import { accountRoutes } from "../src/account/account-sign-in/routes";
import { connectedScreens } from "../src/account/account-sign-in/screens";
import { themedSelects } from "../src/chrome/menus/themed-selects";
import { accountPage } from "../src/page/account-page";

runPage(accountPage(connectedScreens(), accountRoutes, themedSelects));
