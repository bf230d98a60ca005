/*
 * Runs the support page: the help centre and support hub as its content, the connected support
 * screen and tickets after the transport. The help centre is wrapped in a function so that it is
 * called without arguments.
 */
import { runPage } from "../src/page/run";
import { connectedScreens } from "../src/account/account-sign-in/screens";
import { support } from "../src/account/tickets/support";
import { supportTickets } from "../src/account/tickets/support-page";
import { helpContent } from "../src/help-center/content";
import { helpCenter } from "../src/help-center/help-center";
import { supportHub } from "../src/help-center/support-hub";
import { standardPage } from "../src/page/standard-page";

// The guides are long, so a build that doesn't publish them leaves them out.
const guides = import.meta.env.VITE_HELP_CENTER === "on" ? [helpContent] : [];

runPage(
  standardPage({
    page: [...guides, () => helpCenter(), supportHub],
    afterTransport: [connectedScreens({ support }), supportTickets],
  }),
);
