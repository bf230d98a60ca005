import { connectedScreens } from "../src/account/account-sign-in/screens";
import { notifications } from "../src/account/notifications/notifications";
import { notificationsPage } from "../src/account/notifications/notifications-page";
import { runPage, standardPage } from "../src/page/run";

runPage(standardPage({ afterTransport: [connectedScreens({ notifications }), notificationsPage] }));
