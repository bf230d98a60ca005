import type { User } from "@supabase/auth-js";
import { announceNow } from "../../kit/events";
import { recordOf } from "../../kit/read";
import { withTimeout } from "../../kit/wait";
import type { Connection } from "../connection";
import { OWNER_KEY } from "./account-data";
import { announceOwnerChange, updateOwner, updateOwnerAfter } from "./account-move";
import { endSessionOnServer, type SignOutScope } from "./end-session";
import { memberOf } from "./member-check";
import { returnedCode } from "./return-code";
import type { ServiceClient } from "./service-client";
import {
  endRefusedSession,
  forgetSession,
  forgetVerifier,
  memberSessionStorage,
  SESSION_KEY,
  type StoredSession,
  storedSession,
  storeSignedOutSession,
  takeSignedOutSession,
} from "./session-storage";
import type { Tokens } from "./tokens";

/** After the server has confirmed a member, it isn't asked again for this long. */
const VERIFIED_FOR = 30_000;
/**
 * How long a new page waits for the server to confirm the member. After that, the stored session counts until the
 * server has answered.
 */
const START_TIMEOUT = 3_000;
export const SIGN_IN_FIRST = "Sign in to continue.";

export type Member = User;

/**
 * Knows who is signed in. A page has one such object, and every change goes through it, so that the device's data
 * changes with the member and the page is told. A session ends only if the member signs out or the server refuses it.
 */
export class MemberSession {
  readonly ready: Promise<Member | null>;
  /** Whether the page was opened by a mailed link for choosing a new password. */
  recovering = false;

  #member: Member | null = null;
  #verifiedAt = 0;
  #isSettling = true;
  #checking: Promise<Member> | null = null;
  /** The last sign-out on the server, which may still be going on. Resolves to whether the server confirmed it. */
  #lastSignOut: Promise<boolean> = Promise.resolve(false);

  constructor(
    readonly client: ServiceClient,
    readonly tokens: Tokens,
    readonly connection: Connection,
  ) {
    const left = takeSignedOutSession();
    if (left) this.#lastSignOut = endSessionOnServer(connection, left, "global");
    window.addEventListener("storage", ({ key }) => {
      if (key === SESSION_KEY) this.#readStored();
      if (key === OWNER_KEY) announceOwnerChange();
    });
    this.ready = this.#restore();
    // Callers get the failure when they wait for `ready`. Without this, the browser would also report it as unhandled.
    this.ready.catch(() => {});
  }

  get member(): Member | null {
    return this.#member;
  }

  get #isVerified(): boolean {
    return Date.now() - this.#verifiedAt < VERIFIED_FOR;
  }

  /** Call this after a sign-in that the server has just confirmed. */
  async setMember(member: Member): Promise<void> {
    this.#member = member;
    this.#verifiedAt = Date.now();
    this.#checking = null;
    await updateOwner();
  }

  async requireMember(): Promise<Member> {
    await this.ready;
    if (this.#member && this.#isVerified) return this.#member;
    return this.#checkOnce();
  }

  /**
   * This member's session. Throws if somebody else has signed in, so that nothing is sent under another member's name.
   */
  async storedFor(member: Member): Promise<StoredSession> {
    const session = await this.tokens.current();
    if (session?.user.id !== member.id) throw new Error(SIGN_IN_FIRST);
    return session;
  }

  async signOut({ scope = "global" }: { scope?: SignOutScope } = {}) {
    const left = storedSession();
    const forgotten = this.#forget();
    if (left) this.#lastSignOut = endSessionOnServer(this.connection, left, scope);
    await forgotten;
    return { signedOut: true, serverRevoked: await this.#lastSignOut } as const;
  }

  /**
   * Signs the member out on this device. The sign-in page, which has to be opened next, ends the session on the server
   * and shows whether that worked.
   */
  async leaveForSignIn(): Promise<void> {
    const left = storedSession();
    if (left && !storeSignedOutSession(left)) void endSessionOnServer(this.connection, left, "global");
    await this.#forget();
  }

  /** Signs in and ends the previous session. If the sign-in is refused, the previous session stays. */
  async begin<Answer extends { data: { session: unknown } }>(signIn: () => Promise<Answer>): Promise<Answer> {
    // A sign-out that is still going on ends all of the member's sessions, so a new one would end with them.
    await this.#lastSignOut;
    const before = storedSession();
    const answer = await memberSessionStorage.begin(signIn);
    if (before && answer.data.session) void endSessionOnServer(this.connection, before, "local");
    return answer;
  }

  #forget(): Promise<void> {
    forgetSession();
    forgetVerifier();
    return this.#changeMember(null);
  }

  async #restore(): Promise<Member | null> {
    try {
      const code = returnedCode();
      // If the code can't be used, the sign-in page says so.
      if (code) await this.signInWithCode(code).catch(() => {});
      this.#member = storedSession()?.user ?? null;
      // Removes a stored session that can't be read.
      if (!this.#member) forgetSession();
      if (this.#member && !this.#isVerified)
        await withTimeout(this.#checkOnce(), START_TIMEOUT, () => {}).catch(() => {});
      await updateOwner();
      return this.#member;
    } finally {
      this.#isSettling = false;
    }
  }

  /** Signs in with the code from a mailed link or a provider's page. If the code can't be used, nothing changes. */
  async signInWithCode(code: string): Promise<void> {
    const { data, error } = await this.begin(() => this.client.auth.exchangeCodeForSession(code));
    if (error) throw error;
    if (!data.user) throw new Error("Sign-in did not return an account.");
    this.recovering = recordOf(data).redirectType === "recovery";
    forgetVerifier();
    await this.setMember(data.user);
  }

  /** Asks the server who is signed in. Callers share a check that is already running. */
  #checkOnce(): Promise<Member> {
    if (this.#checking) return this.#checking;
    const check = this.#check();
    this.#checking = check;
    const forget = () => {
      if (this.#checking === check) this.#checking = null;
    };
    check.then(forget, forget);
    return check;
  }

  /** Changes nothing if the server gives no clear answer. */
  async #check(): Promise<Member> {
    const asked = this.#member?.id;
    // `validSession` doesn't wait, so a new page sends its first request before the rest of it is set up.
    let session = this.tokens.validSession() ?? (await this.tokens.current());
    let member = session && (await memberOf(this.connection, session.access_token));
    if (session && !member) {
      session = await this.tokens.renew(session);
      member = session && (await memberOf(this.connection, session.access_token));
      if (session && !member) endRefusedSession(session);
    }
    if (!member || this.#member?.id !== asked || (asked && member.id !== asked)) throw new Error(SIGN_IN_FIRST);
    this.#member = member;
    this.#verifiedAt = Date.now();
    return member;
  }

  /** The session that is stored for this tab has changed, here or in another tab. */
  #readStored(): void {
    const stored = storedSession()?.user ?? null;
    // While the page starts, a sign-in only has to be noted: `ready` reports it. A sign-out can't wait, since the page
    // may already show the member's data.
    if (this.#isSettling && stored) this.#member = stored;
    else if (stored?.id !== this.#member?.id) void this.#changeMember(stored);
    else if (stored && stored.updated_at !== this.#member?.updated_at) {
      this.#member = stored;
      announceNow("rerozora:session", { event: "USER_UPDATED", userId: stored.id });
    }
  }

  /** Announces a sign-out at once, but a sign-in only when the device holds the new member's data. */
  async #changeMember(member: Member | null): Promise<void> {
    const before = this.#member?.id;
    this.#member = member;
    this.#verifiedAt = 0;
    this.#checking = null;
    if (!member) announceNow("rerozora:session", { event: "SIGNED_OUT", userId: null });
    await updateOwnerAfter(before);
    if (member && this.#member?.id === member.id) {
      announceNow("rerozora:session", { event: "SIGNED_IN", userId: member.id });
    }
  }
}
