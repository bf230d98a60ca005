import { transport } from "../../backend/client";
import { cloudSync } from "../../backend/cloud-sync/cloud-sync";
import { startupReady } from "../startup-ready";

/** Shows the dressed page, then speaks to the service: the longest work comes last. */
export const TRANSPORT = [startupReady, transport, cloudSync];
