import { transport } from "../../backend/client";
import { cloudSync } from "../../backend/cloud-sync/cloud-sync";
import { startupReady } from "../startup-ready";

/** Shows the finished page before it connects to the service, which takes longest. */
export const TRANSPORT = [startupReady, transport, cloudSync];
