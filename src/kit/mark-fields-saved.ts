import { findPublished } from "./publish";

/**
 * An update reloads the app only when no typed text would be lost. Call this once the text in `place` is saved, or no
 * longer wanted.
 */
export function markFieldsSaved(place: ParentNode, fields = "input, textarea"): void {
  for (const field of place.querySelectorAll(fields)) findPublished("RerozoraInfrastructure")?.work.markSaved(field);
}
