/*
 * Forwards the visitor to the legal centre and runs no page components here.
 */
import { redirectToLegalCentre } from "../src/legal-center/forwarding";

redirectToLegalCentre();
