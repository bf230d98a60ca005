/*
 * Runs the notifications page. The mentions are mounted through the social panels after the
 * chrome, while the connected notifications screen and the page component follow the transport, in
 * that order.
 */
import { runPage } from "../src/page/run";
import { connectedScreens } from "../src/account/account-sign-in/screens";
import { notifications } from "../src/account/notifications/notifications";
import { notificationsPage } from "../src/account/notifications/notifications-page";
import { standardPage } from "../src/page/standard-page";
import { mountMentionNotifications } from "../src/social/mounts/mentions";
import { socialPanels } from "../src/social/mounts/page-panels";

runPage(
  standardPage({
    afterChrome: [socialPanels({ "social-mentions": mountMentionNotifications })],
    afterTransport: [connectedScreens({ notifications }), notificationsPage],
  }),
);
