/*
 * Publishes two objects for the rest of the page: the backend's address with this client's
 * identity, and a transport through which the character creator reaches one backend function. The
 * transport looks up the backend at each call rather than when it is published, so connection()
 * may run before the backend exists.
 */
import { findPublished, publish } from "../kit/publish";
import type { Fields } from "../kit/read";
import { settings } from "./settings";

/** The backend's address, and how this client identifies itself there. Both are fixed for each build. */
export interface Connection {
  readonly url: string;
  readonly publicKey: string;
  readonly version: string;
  readonly distribution: "DIRECT" | "GOOGLE_PLAY";
  readonly website: string;
  readonly webPath: string;
}

/** How the character creator calls its research function. */
export interface CharacterAutofillTransport {
  invoke(name: string, body: Fields): Promise<unknown>;
}

declare global {
  interface Window {
    RerozoraConnection?: Connection;
    RerozoraCharacterAutofillTransport?: CharacterAutofillTransport;
  }
}

export function connection(): void {
  // Any distribution setting other than "play" is published as DIRECT.
  publish("RerozoraConnection", {
    url: settings.url,
    publicKey: settings.publicKey,
    version: "2.0.0",
    distribution: settings.distribution === "play" ? "GOOGLE_PLAY" : "DIRECT",
    website: settings.website,
    webPath: "/app/",
  });
  publish("RerozoraCharacterAutofillTransport", { invoke: research });
}

async function research(name: string, body: Fields): Promise<unknown> {
  if (name !== "zeduzururizi-character-autofill") throw new Error("Unsupported research operation.");
  const backend = findPublished("RerozoraBackend");
  if (!backend) throw new Error("The authenticated connection is still loading.");
  // A call made early waits here until the backend is ready. If that fails, the caller gets the
  // error.
  await backend.ready;
  return backend.edge(name, null, body);
}
