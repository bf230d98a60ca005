import { connection } from "../../backend/connection";
import { consent } from "../../backend/consent";
import { crashReporting } from "../../backend/error-reports";

/** Where the service is, and what this device may tell it. Stands before whoever speaks to the service. */
export const CONNECTION = [consent, connection, crashReporting];
