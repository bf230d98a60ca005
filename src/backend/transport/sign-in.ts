import type { Session, SupabaseClient } from "@supabase/supabase-js";
import { pageAddress } from "../../kit/address";
import { type Fields, recordOf } from "../../kit/read";
import { deviceStore } from "../../kit/storage";
import type { Connection } from "../connection";
import { settings } from "../settings";
import { insideApp } from "./calls";
import {
  acceptanceArguments,
  type LegalDocumentRow,
  readLegalDocuments,
  type SignUpForm,
  signUpMetadata,
  signUpProblem,
} from "./registration";
import type { Member, MemberSession } from "./session";
import { hasStoredSession, REMEMBER_KEY } from "./session-storage";

export type Provider = "google" | "apple" | "discord";

export const PROVIDER_NAMES: Readonly<Record<Provider, string>> = {
  google: "Google",
  apple: "Apple",
  discord: "Discord",
};

/** Failures are the service's own errors; the screens put them into words. */
export interface SignIn {
  signIn(
    email: string,
    password: string,
    options?: { remember?: boolean },
  ): Promise<{ user: Member; session: Session }>;
  /** Without a session the member has a mail to confirm first. */
  signUp(form: SignUpForm): Promise<{ user: Member | null; session: Session | null }>;
  legalDocuments(): Promise<LegalDocumentRow[]>;
  acceptLegal(documents: readonly LegalDocumentRow[]): Promise<unknown>;
  resetPassword(email: string): Promise<void>;
  updatePassword(password: string): Promise<Member>;
  /** Which providers the service has switched on. */
  providers(): Promise<Fields>;
  signInProvider(provider: string): Promise<void>;
  /** True when a mailed link brought the member here to choose a new password. */
  recovering(): boolean;
}

export function signInOver(
  session: MemberSession,
  client: SupabaseClient,
  connection: Connection,
  rpc: (name: string, args?: Fields) => Promise<unknown>,
): SignIn {
  const legalDocuments = async () =>
    readLegalDocuments(await rpc("get_active_registration_legal_v3", { p_distribution: connection.distribution }));

  let asked: Promise<Fields> | null = null;
  function providers(): Promise<Fields> {
    asked ??= readProviders(connection).catch((failure: unknown) => {
      asked = null;
      throw failure;
    });
    return asked;
  }

  return {
    legalDocuments,
    providers,
    recovering: () => session.recovering,

    async signIn(email, password, { remember = true } = {}) {
      await session.ready;
      if (session.member || hasStoredSession()) await session.leaveQuietly();
      deviceStore.write(REMEMBER_KEY, String(remember));
      const { data, error } = await client.auth.signInWithPassword({ email: email.trim(), password });
      if (error) throw error;
      session.memberIs(data.user);
      return data;
    },

    async signUp(form) {
      const documents = await legalDocuments();
      const problem = signUpProblem(form, documents, new Date());
      if (problem) throw new Error(problem);
      const { data, error } = await client.auth.signUp({
        email: form.email,
        password: form.password,
        options: {
          emailRedirectTo: mailedLinkReturn(connection),
          data: signUpMetadata(form, documents, settings.compliancePolicyVersion),
        },
      });
      if (error) throw error;
      return data;
    },

    acceptLegal: (documents) =>
      rpc("zeduzururizi_accept_legal_v3", acceptanceArguments(documents, connection.distribution)),

    async resetPassword(email) {
      const { error } = await client.auth.resetPasswordForEmail(email, { redirectTo: mailedLinkReturn(connection) });
      if (error) throw error;
    },

    async updatePassword(password) {
      const { data, error } = await client.auth.updateUser({ password });
      if (error) throw error;
      return data.user;
    },

    async signInProvider(provider) {
      if (!isProvider(provider)) throw new Error("Unsupported sign-in provider.");
      const on = await providers();
      if (on[provider] !== true) throw new Error(`${PROVIDER_NAMES[provider]} sign-in is not connected yet.`);
      const { error } = await client.auth.signInWithOAuth({ provider, options: { redirectTo: providerReturn() } });
      if (error) throw error;
    },
  };
}

const isProvider = (name: string): name is Provider => Object.hasOwn(PROVIDER_NAMES, name);

async function readProviders(connection: Connection): Promise<Fields> {
  const answer = await fetch(`${connection.url}/auth/v1/settings`, { headers: { apikey: connection.publicKey } });
  if (!answer.ok) throw new Error("Sign-in options could not be loaded.");
  return recordOf(recordOf(await answer.json()).external);
}

/** The service sends members back only to addresses on its list; these are on it. */
const mailedLinkReturn = ({ website, webPath }: Connection): string =>
  insideApp() ? `${website}${webPath}?auth_callback=1` : pageAddress("index", { auth_callback: 1 });

const APP_LINK = "zeduzururizi://auth/callback";

const providerReturn = (): string => (insideApp() ? APP_LINK : `${location.origin}${location.pathname}#/auth/login`);
