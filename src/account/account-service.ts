import type { Backend } from "../backend/client";
import { findPublished } from "../kit/publish";
import { whenPageIsSetUp } from "../kit/wait";

/** The transport, once the page has run all its components and the stored session is settled. */
export async function accountService(): Promise<Backend> {
  await new Promise<void>(whenPageIsSetUp);
  const backend = findPublished("RerozoraBackend");
  if (!backend) throw Object.assign(new Error("There is no transport on this page."), { code: "service_unavailable" });
  await backend.ready.catch(() => null);
  return backend;
}
