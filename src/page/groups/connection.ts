import { connection } from "../../backend/connection";
import { consent } from "../../backend/consent";
import { crashReporting } from "../../backend/error-reports";

/** The service's address, the member's consent and crash reports. They run before anything that calls the service. */
export const CONNECTION = [consent, connection, crashReporting];
