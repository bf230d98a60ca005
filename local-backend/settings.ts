/** How the service behaves. Tests can change this. */
export interface Settings {
  /** Whether new members have to confirm their address by a mailed link before they get a session. */
  confirmationRequired: boolean;
  providers: { google: boolean; apple: boolean; discord: boolean };
  /** The email address of the member who signs in with a provider. With null, each provider has one fixed member. */
  providerEmail: string | null;
  /** How long an access token is valid. */
  sessionSeconds: number;
  /** Whether the links of mails are shown in the terminal. Mails are never sent. */
  mailsInTerminal: boolean;
  /** Whether some of the library's authors greet new members. */
  sampleMembers: boolean;
  /** How far this server's clock runs ahead. */
  clockOffsetMs: number;
  /**
   * What happens to a request with a key that was used before: "known" returns the first answer, "ignored" does the
   * work again, "refused" returns an error.
   */
  repeatedKeys: "known" | "ignored" | "refused";
  /** The longest list in an answer. Longer ones are cut. */
  longestList: number | null;
  /** Fields of a story's documents that aren't stored. */
  forgottenFields: readonly string[];
}

export const usualSettings: Settings = {
  confirmationRequired: false,
  providers: { google: false, apple: false, discord: false },
  providerEmail: null,
  sessionSeconds: 3600,
  mailsInTerminal: true,
  sampleMembers: true,
  clockOffsetMs: 0,
  repeatedKeys: "known",
  longestList: null,
  forgottenFields: [],
};

/** A hosted service may behave like this, so the client has to cope with it. */
export const strictSettings: Partial<Settings> = {
  repeatedKeys: "refused",
  longestList: 1000,
  forgottenFields: ["persona_details", "persona_names", "former_names", "last_saves"],
};
