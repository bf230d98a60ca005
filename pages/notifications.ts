import { connectedScreens } from "../src/account/account-sign-in/screens";
import { notifications } from "../src/account/notifications/notifications";
import { notificationsPage } from "../src/account/notifications/notifications-page";
import { runPage } from "../src/page/run";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ afterTransport: [connectedScreens({ notifications }), notificationsPage] }));
