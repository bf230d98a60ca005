import type { Session } from "@supabase/auth-js";
import { pageAddress } from "../../kit/address";
import { askedOnce } from "../../kit/asked-once";
import { type Fields, recordOf } from "../../kit/read";
import type { Connection } from "../connection";
import { settings } from "../settings";
import { insideApp } from "./calls";
import { fetchWithTimeout, QUICK_CALL_TIMEOUT } from "./fetch-timeout";
import {
  acceptanceArguments,
  type LegalDocumentRow,
  readLegalDocuments,
  type SignUpForm,
  signUpMetadata,
  signUpProblem,
} from "./registration";
import type { ServiceClient } from "./service-client";
import type { Member, MemberSession } from "./session";
import { askForLink, chooseToStay, keepsSessions } from "./session-storage";

export type Provider = "google" | "apple" | "discord";

export const PROVIDER_NAMES: Readonly<Record<Provider, string>> = {
  google: "Google",
  apple: "Apple",
  discord: "Discord",
};

/** These calls throw the service's own errors. The screens turn them into sentences for the member. */
export interface SignIn {
  signIn(
    email: string,
    password: string,
    options?: { remember?: boolean },
  ): Promise<{ user: Member; session: Session }>;
  /** If the answer has no session, the member first has to open the link in a mail. */
  signUp(form: SignUpForm): Promise<{ user: Member | null; session: Session | null }>;
  legalDocuments(): Promise<LegalDocumentRow[]>;
  acceptLegal(documents: readonly LegalDocumentRow[]): Promise<unknown>;
  resetPassword(email: string): Promise<void>;
  updatePassword(password: string): Promise<Member>;
  /** Which providers the service has switched on. */
  providers(): Promise<Fields>;
  signInProvider(provider: string, options?: { remember?: boolean }): Promise<void>;
  /** True when a mailed link brought the member here to choose a new password. */
  recovering(): boolean;
}

export function createSignIn(
  session: MemberSession,
  client: ServiceClient,
  connection: Connection,
  rpc: (name: string, args?: Fields) => Promise<unknown>,
): SignIn {
  const legalDocuments = async () =>
    readLegalDocuments(await rpc("get_active_registration_legal_v3", { p_distribution: connection.distribution }));

  const acceptLegal = (documents: readonly LegalDocumentRow[]) =>
    rpc("zeduzururizi_accept_legal_v3", acceptanceArguments(documents, connection.distribution));

  const providers = askedOnce(() => readProviders(connection));

  return {
    legalDocuments,
    acceptLegal,
    providers,
    recovering: () => session.recovering,

    async signIn(email, password, { remember = true } = {}) {
      requireSiteData();
      await session.ready;
      chooseToStay(remember);
      const { data, error } = await session.begin(() =>
        client.auth.signInWithPassword({ email: email.trim(), password }),
      );
      if (error) throw error;
      await session.setMember(data.user);
      return data;
    },

    async signUp(form) {
      requireSiteData();
      const documents = await legalDocuments();
      const problem = signUpProblem(form, documents, new Date());
      if (problem) throw new Error(problem);
      chooseToStay(true);
      const options = {
        emailRedirectTo: mailedLinkReturn(connection),
        data: signUpMetadata(form, documents, settings.compliancePolicyVersion),
      };
      const { data, error } = await session.begin(() =>
        askForLink(() => client.auth.signUp({ email: form.email, password: form.password, options })),
      );
      if (error) throw error;
      if (data.session && data.user) {
        await session.setMember(data.user);
        // The sign-up itself doesn't say which distribution's policies were shown. If this fails, the member
        // is asked to accept them again.
        await acceptLegal(documents).catch(() => {});
      }
      return data;
    },

    async resetPassword(email) {
      requireSiteData();
      const { error } = await askForLink(() =>
        client.auth.resetPasswordForEmail(email, { redirectTo: mailedLinkReturn(connection) }),
      );
      if (error) throw error;
    },

    async updatePassword(password) {
      // Renews the token if needed, since the client library uses the stored session.
      await session.tokens.current();
      const { data, error } = await client.auth.updateUser({ password });
      if (error) throw error;
      return data.user;
    },

    async signInProvider(provider, { remember = true } = {}) {
      requireSiteData();
      if (!isProvider(provider)) throw new Error("Unsupported sign-in provider.");
      const on = await providers();
      if (on[provider] !== true) throw new Error(`${PROVIDER_NAMES[provider]} sign-in is not connected yet.`);
      chooseToStay(remember);
      const { error } = await client.auth.signInWithOAuth({ provider, options: { redirectTo: providerReturn() } });
      if (error) throw error;
    },
  };
}

const isProvider = (name: string): name is Provider => Object.hasOwn(PROVIDER_NAMES, name);

/** Checked before anything is sent: without storage, a sign-in would seem to work but not last. */
function requireSiteData(): void {
  if (keepsSessions()) return;
  throw new Error(
    "Your browser is blocking this site’s data, so you can’t stay signed in. Allow cookies and site data for this site in your browser’s settings, then try again.",
  );
}

async function readProviders({ url, publicKey }: Connection): Promise<Fields> {
  const answer = await fetchWithTimeout(QUICK_CALL_TIMEOUT, `${url}/auth/v1/settings`, {
    headers: { apikey: publicKey },
  });
  if (!answer.ok) throw new Error("Sign-in options could not be loaded.");
  return recordOf(recordOf(await answer.json()).external);
}

/** Where links in mails lead. The service only accepts addresses on its own list, which has both of these. */
const mailedLinkReturn = ({ website, webPath }: Connection): string =>
  insideApp() ? `${website}${webPath}?auth_callback=1` : pageAddress("index", { auth_callback: 1 });

const APP_LINK = "zeduzururizi://auth/callback";

const providerReturn = (): string => (insideApp() ? APP_LINK : `${location.origin}${location.pathname}#/auth/login`);
