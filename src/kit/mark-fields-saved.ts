import { findPublished } from "./publish";

/**
 * An update reloads the app only when no typed words would be lost. Call this once the words in `place` are saved, or
 * no longer wanted.
 */
export function markFieldsSaved(place: ParentNode, fields = "input, textarea"): void {
  for (const field of place.querySelectorAll(fields)) findPublished("RerozoraInfrastructure")?.work.markSaved(field);
}
