import { type Backend, transport } from "../../backend/client";
import { connection } from "../../backend/connection";
import { partner } from "../../kit/publish";
import { recordOf, wordOf } from "../../kit/read";
import { type ContentReportAdapter, serverReason } from "./report";

/** Sends reports to the service's staff. */
export const serviceAdapter: ContentReportAdapter = {
  async submit({ contentId, kind, reason, explanation }) {
    const answer = recordOf(
      await ownBackend().edge("zeduzururizi-support", "report_content", {
        target_type: kind,
        target_id: contentId,
        reason: serverReason(reason),
        details: explanation,
        source: "rerozora_2_android",
      }),
    );
    return { accepted: answer.ok === true, receiptId: wordOf(recordOf(answer.report).id) };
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
