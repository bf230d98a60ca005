import { partner } from "../kit/publish";

/** What was typed here has been kept, or is no longer wanted: nothing has to wait for it any more. */
export function nothingUnsaved(form: HTMLElement): void {
  for (const field of form.querySelectorAll("input, textarea")) {
    partner("RerozoraInfrastructure")?.work.markSaved(field);
  }
}
