import { type Backend, transport } from "../../backend/client";
import { connection } from "../../backend/connection";
import { partner } from "../../kit/publish";
import { reportContent } from "../../service/support";
import { type ContentReportAdapter, serverReason } from "./report";

/** Sends reports to the service's staff. */
export const serviceAdapter: ContentReportAdapter = {
  async submit({ contentId, kind, reason, explanation }) {
    const complaint = { kind, id: contentId, reason: serverReason(reason), details: explanation };
    const receiptId = await reportContent(ownBackend(), complaint);
    return { accepted: receiptId !== null, receiptId };
  },
};

/** Not every page that shows public content talks to the service otherwise. */
function ownBackend(): Backend {
  if (!partner("RerozoraBackend")) {
    connection();
    transport();
  }
  const backend = partner("RerozoraBackend");
  if (!backend) throw new Error("The reporting service could not be loaded.");
  return backend;
}
