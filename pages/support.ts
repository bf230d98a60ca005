import { connectedScreens } from "../src/account/account-sign-in/screens";
import { support } from "../src/account/tickets/support";
import { supportTickets } from "../src/account/tickets/support-page";
import { runPage, standardPage } from "../src/page/run";

runPage(standardPage({ afterTransport: [connectedScreens({ support }), supportTickets] }));
