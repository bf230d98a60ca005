import { connectedScreens } from "../src/account/account-sign-in/screens";
import { support } from "../src/account/tickets/support";
import { supportTickets } from "../src/account/tickets/support-page";
import { supportHub } from "../src/help-center/support-hub";
import { runPage } from "../src/page/run";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [supportHub], afterTransport: [connectedScreens({ support }), supportTickets] }));
