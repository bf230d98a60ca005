import { partner } from "./publish";

/** What was typed here has been kept, or is no longer wanted: nothing has to wait for it any more. */
export function nothingUnsaved(place: ParentNode, fields = "input, textarea"): void {
  for (const field of place.querySelectorAll(fields)) partner("RerozoraInfrastructure")?.work.markSaved(field);
}
