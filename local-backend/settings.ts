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
}

export const usualSettings: Settings = {
  confirmationRequired: false,
  providers: { google: false, apple: false, discord: false },
  providerEmail: null,
  sessionSeconds: 3600,
  mailsInTerminal: true,
  neighbours: true,
  clockOffsetMs: 0,
};
