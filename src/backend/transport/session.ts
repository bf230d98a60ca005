import type { User } from "@supabase/auth-js";
import { announceNow } from "../../kit/events";
import { recordOf } from "../../kit/read";
import { withTimeout } from "../../kit/wait";
import type { Connection } from "../connection";
import { OWNER_KEY } from "./account-data";
import { scopeAccount, scopeAccountAfter, tellPages } from "./account-move";
import { endOnServer, type SignOutScope } from "./farewell";
import { memberOf } from "./member-check";
import { returnedCode } from "./return-code";
import type { ServiceClient } from "./service-client";
import {
  endRefusedSession,
  forgetSession,
  forgetVerifier,
  handOverLeft,
  memberSessionStorage,
  SESSION_KEY,
  type StoredSession,
  storedSession,
  takeLeft,
} from "./session-storage";
import type { Tokens } from "./tokens";

/** A member whom the server confirmed this recently isn't asked for again. */
const VERIFIED_FOR = 30_000;
/** A page waits so long for the server's word, and then goes by the stored session until it comes. */
const WORD_AT_START = 3_000;
export const SIGN_IN_FIRST = "Sign in to continue.";

export type Member = User;

/**
 * Who is signed in. One object per page owns that answer; everything that changes it goes through here, so that the
 * device's data follows the member and the page hears of it. Only the server's refusal or the member ends a session.
 */
export class MemberSession {
  readonly ready: Promise<Member | null>;
  /** The page was opened by a mailed link that lets the member choose a new password. */
  recovering = false;

  #member: Member | null = null;
  #verifiedAt = 0;
  #isSettling = true;
  #checking: Promise<Member> | null = null;
  /** The service is being told of somebody who has logged out; whether it said yes. */
  #farewell: Promise<boolean> = Promise.resolve(false);

  constructor(
    readonly client: ServiceClient,
    readonly tokens: Tokens,
    readonly connection: Connection,
  ) {
    const left = takeLeft();
    if (left) this.#farewell = endOnServer(connection, left, "global");
    window.addEventListener("storage", ({ key }) => {
      if (key === SESSION_KEY) this.#heard();
      if (key === OWNER_KEY) tellPages();
    });
    this.ready = this.#restore();
    // Each caller hears of the failure when it waits; without one it is nobody's unhandled surprise.
    this.ready.catch(() => {});
  }

  get member(): Member | null {
    return this.#member;
  }

  get #isVerified(): boolean {
    return Date.now() - this.#verifiedAt < VERIFIED_FOR;
  }

  /** A sign-in has just been confirmed by the server. */
  async memberIs(member: Member): Promise<void> {
    this.#member = member;
    this.#verifiedAt = Date.now();
    this.#checking = null;
    await scopeAccount();
  }

  async requireMember(): Promise<Member> {
    await this.ready;
    if (this.#member && this.#isVerified) return this.#member;
    return this.#checked();
  }

  /** The session of exactly this member: nothing of theirs may leave under another's name. */
  async storedFor(member: Member): Promise<StoredSession> {
    const session = await this.tokens.current();
    if (session?.user.id !== member.id) throw new Error(SIGN_IN_FIRST);
    return session;
  }

  async signOut({ scope = "global" }: { scope?: SignOutScope } = {}) {
    const left = storedSession();
    const forgotten = this.#forget();
    if (left) this.#farewell = endOnServer(this.connection, left, scope);
    await forgotten;
    return { signedOut: true, serverRevoked: await this.#farewell } as const;
  }

  /** The device forgets the member; the sign-in page, to which this leads, tells the service and says how that went. */
  async leaveForSignIn(): Promise<void> {
    const left = storedSession();
    if (left && !handOverLeft(left)) void endOnServer(this.connection, left, "global");
    await this.#forget();
  }

  /** Begins a session in the place of the one before. A refused sign-in leaves that one as it was. */
  async begin<Answer extends { data: { session: unknown } }>(signIn: () => Promise<Answer>): Promise<Answer> {
    // While a member is being signed out everywhere, a new session of theirs would end with the others.
    await this.#farewell;
    const before = storedSession();
    const answer = await memberSessionStorage.begin(signIn);
    if (before && answer.data.session) void endOnServer(this.connection, before, "local");
    return answer;
  }

  #forget(): Promise<void> {
    forgetSession();
    forgetVerifier();
    return this.#becomes(null);
  }

  async #restore(): Promise<Member | null> {
    try {
      const code = returnedCode();
      // The page tells who came back in vain.
      if (code) await this.takeUpCode(code).catch(() => {});
      this.#member = storedSession()?.user ?? null;
      // What can't be read names nobody.
      if (!this.#member) forgetSession();
      if (this.#member && !this.#isVerified)
        await withTimeout(this.#checked(), WORD_AT_START, () => {}).catch(() => {});
      await scopeAccount();
      return this.#member;
    } finally {
      this.#isSettling = false;
    }
  }

  /**
   * Signs in by the code that a mailed link or a provider's page brought along. One that can't be used changes nothing.
   */
  async takeUpCode(code: string): Promise<void> {
    const { data, error } = await this.begin(() => this.client.auth.exchangeCodeForSession(code));
    if (error) throw error;
    if (!data.user) throw new Error("Sign-in did not return an account.");
    this.recovering = recordOf(data).redirectType === "recovery";
    forgetVerifier();
    await this.memberIs(data.user);
  }

  /** One check at a time, whoever asks for it. */
  #checked(): Promise<Member> {
    if (this.#checking) return this.#checking;
    const check = this.#check();
    this.#checking = check;
    const forget = () => {
      if (this.#checking === check) this.#checking = null;
    };
    check.then(forget, forget);
    return check;
  }

  /** Asks the server who this is. Without its word nothing changes. */
  async #check(): Promise<Member> {
    const asked = this.#member?.id;
    // A page's first question leaves at once, before the rest of the page is set up.
    let session = this.tokens.good() ?? (await this.tokens.current());
    let member = session && (await memberOf(this.connection, session.access_token));
    if (session && !member) {
      session = await this.tokens.renewed(session);
      member = session && (await memberOf(this.connection, session.access_token));
      if (session && !member) endRefusedSession(session);
    }
    if (!member || this.#member?.id !== asked || (asked && member.id !== asked)) throw new Error(SIGN_IN_FIRST);
    this.#member = member;
    this.#verifiedAt = Date.now();
    return member;
  }

  /** The session that is stored for this tab has changed, here or in another tab. */
  #heard(): void {
    const stored = storedSession()?.user ?? null;
    // Who comes is shown by then; who leaves may be on the page already.
    if (this.#isSettling && stored) this.#member = stored;
    else if (stored?.id !== this.#member?.id) void this.#becomes(stored);
    else if (stored && stored.updated_at !== this.#member?.updated_at) {
      this.#member = stored;
      announceNow("rerozora:session", { event: "USER_UPDATED", userId: stored.id });
    }
  }

  /** Who leaves is hidden at once; who comes is shown when the device holds their data. */
  async #becomes(member: Member | null): Promise<void> {
    const before = this.#member?.id;
    this.#member = member;
    this.#verifiedAt = 0;
    this.#checking = null;
    if (!member) announceNow("rerozora:session", { event: "SIGNED_OUT", userId: null });
    await scopeAccountAfter(before);
    if (member && this.#member?.id === member.id) {
      announceNow("rerozora:session", { event: "SIGNED_IN", userId: member.id });
    }
  }
}
