/** How the service behaves, as its owner would set it; tests change it for themselves. */
export interface Settings {
  /** New members confirm their address by a mailed link before they get a session. */
  confirmationRequired: boolean;
  providers: { google: boolean; apple: boolean; discord: boolean };
  /** Who comes back from a provider's sign-in page; null for one standing member per provider. */
  providerEmail: string | null;
  /** How long an access token is good for. */
  sessionSeconds: number;
  /** Mails are not sent: their links appear in the terminal. */
  mailsInTerminal: boolean;
  /** New members are greeted by some of the library's authors. */
  neighbours: boolean;
  /** How far this server's clock runs ahead. */
  clockOffsetMs: number;
  /** What becomes of a request that comes again under its key: it is answered as before, done anew, or turned down. */
  repeatedKeys: "known" | "ignored" | "refused";
  /** No list in an answer is longer; what is beyond it stays out. */
  longestList: number | null;
  /** Fields of a story's documents that aren't kept. */
  forgottenFields: readonly string[];
}

export const usualSettings: Settings = {
  confirmationRequired: false,
  providers: { google: false, apple: false, discord: false },
  providerEmail: null,
  sessionSeconds: 3600,
  mailsInTerminal: true,
  neighbours: true,
  clockOffsetMs: 0,
  repeatedKeys: "known",
  longestList: null,
  forgottenFields: [],
};

/** Nobody has promised more than this, so the client has to get on with it. */
export const lessKind: Partial<Settings> = {
  repeatedKeys: "refused",
  longestList: 1000,
  forgottenFields: ["persona_details", "persona_names", "former_names", "last_saves"],
};
