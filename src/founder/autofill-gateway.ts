import { findPublished, publish } from "../kit/publish";
import type { Fields } from "../kit/read";
import type {} from "../texting/gate";

const MODULES = [
  "character_public",
  "scenario_public",
  "rp_character",
  "rp_persona",
  "rp_cast",
  "rp_state",
  "rp_batch",
  "memories",
  "world_bible",
  "relationships",
  "timeline_events",
  "knowledge_theories",
];

/** The next version of autofill, for founders only. Nothing runs until one of these is called. */
export interface UnifiedAutofill {
  /** Asks what the server's version can do. */
  capabilities(): Promise<unknown>;
  /** Fills one module of a story. `fields` are sent as they are. */
  dispatch(module: string, rpId: string, fields?: Fields): Promise<unknown>;
}

declare global {
  interface Window {
    RerozoraUnifiedAutofillV2?: UnifiedAutofill;
  }
}

async function ask(action: string, fields: Fields): Promise<unknown> {
  if (findPublished("RerozoraTextingGate")?.granted() !== true) throw new Error("Founder-only staging feature.");
  const backend = findPublished("RerozoraBackend");
  if (!backend) throw new Error("Authentication unavailable.");
  return backend.edge("zeduzururizi-character-autofill", action, { api_version: 2, ...fields });
}

export function autofillGateway(): void {
  publish("RerozoraUnifiedAutofillV2", {
    capabilities: () => ask("capabilities", {}),
    async dispatch(module, rpId, fields = {}) {
      if (!MODULES.includes(module)) throw new Error("Unsupported Autofill module.");
      if (typeof rpId !== "string" || !rpId) throw new Error("RP required.");
      return ask("dispatch", { module, rp_id: rpId, ...fields });
    },
  });
}
