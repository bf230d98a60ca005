import { type Backend, transport } from "../../backend/client";
import { connection } from "../../backend/connection";
import { findPublished } from "../../kit/publish";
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

/** Some pages that show public content have no connection to the service, so it is set up for the report. */
function ownBackend(): Backend {
  if (!findPublished("RerozoraBackend")) {
    connection();
    transport();
  }
  const backend = findPublished("RerozoraBackend");
  if (!backend) throw new Error("The reporting service could not be loaded.");
  return backend;
}
