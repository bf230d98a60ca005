import type { SupabaseClient, User } from "@supabase/supabase-js";
import { announce, announceNow } from "../../kit/events";
import { isRecord } from "../../kit/read";
import { pause } from "../../kit/wait";
import { scopeAccount } from "./account-data";
import { returnedCode } from "./return-code";
import { clearSession, clearSessionButVerifier } from "./session-storage";

/** A member whom the server confirmed this recently isn't asked for again. */
const VERIFIED_FOR = 30_000;
export const SIGN_IN_FIRST = "Sign in to continue.";

export type Member = User;

/**
 * Who is signed in. One object per page owns that answer; everything that changes it goes through here, so that the
 * device's data follows the member and the page hears of it.
 */
export class MemberSession {
  readonly ready: Promise<Member | null>;
  /** The page was opened by a mailed link that lets the member choose a new password. */
  recovering = false;

  #member: Member | null = null;
  #verifiedAt = 0;
  #settling = true;
  #isLeft = false;
  #checking: Promise<Member> | null = null;

  constructor(readonly client: SupabaseClient) {
    client.auth.onAuthStateChange((event, session) => this.#changed(event, session?.user ?? null));
    window.addEventListener("pagehide", () => {
      this.#isLeft = true;
    });
    this.ready = this.#restore();
    // Each caller hears of the failure when it waits; without one it is nobody's unhandled surprise.
    this.ready.catch(() => {});
  }

  get member(): Member | null {
    return this.#member;
  }

  /** A sign-in has just been confirmed by the server (or the member has left: null). */
  memberIs(member: Member | null): void {
    this.#member = member;
    this.#verifiedAt = member ? Date.now() : 0;
    this.#checking = null;
    scopeAccount(member?.id);
  }

  async requireMember(): Promise<Member> {
    await this.ready;
    if (this.#member && Date.now() - this.#verifiedAt < VERIFIED_FOR) return this.#member;
    if (this.#checking) return this.#checking;
    const check = this.#check();
    this.#checking = check;
    const forget = () => {
      if (this.#checking === check) this.#checking = null;
    };
    check.then(forget, forget);
    return check;
  }

  /** The access token of exactly this member: nothing of theirs may leave under another's name. */
  async tokenOf(member: Member): Promise<string> {
    const { data, error } = await this.client.auth.getSession();
    if (error) throw error;
    if (!data.session || data.session.user.id !== member.id) throw new Error(SIGN_IN_FIRST);
    return data.session.access_token;
  }

  async signOut({ scope = "global" }: { scope?: "global" | "local" } = {}) {
    const serverRevoked = await this.#endSession(scope);
    if (!serverRevoked) await this.#endSession("local");
    clearSession();
    this.memberIs(null);
    announceNow("rerozora:session", { event: "SIGNED_OUT", userId: null });
    return { signedOut: true, serverRevoked } as const;
  }

  /** Ends whatever session there is on this device only, without a word to the page. */
  async leaveQuietly(): Promise<void> {
    await this.#endSession("local");
    clearSession();
    this.memberIs(null);
  }

  async #endSession(scope: "global" | "local"): Promise<boolean> {
    try {
      const { error } = await this.client.auth.signOut({ scope });
      return !error;
    } catch {
      return false;
    }
  }

  async #restore(): Promise<Member | null> {
    try {
      await this.#takeUpReturn();
      const { data, error } = await this.client.auth.getSession();
      const confirmed = data.session && !error ? await this.#confirmed() : null;
      if (!confirmed && (data.session || error)) {
        if (await this.#hasBeenLeft()) return await this.#restore();
        await clearSessionButVerifier(() => this.#endSession("local"));
      }
      this.memberIs(confirmed);
      return confirmed;
    } finally {
      this.#settling = false;
    }
  }

  /**
   * A page that is being left has its requests cut off, which says nothing about the member: going on quickly would
   * sign them out. Its timers stand still from then on, and run when it is shown again.
   */
  async #hasBeenLeft(): Promise<boolean> {
    await pause(0);
    const hasBeenLeft = this.#isLeft;
    this.#isLeft = false;
    return hasBeenLeft;
  }

  /** A code that can't be used changes nothing: who was signed in still is. The page tells the others. */
  async #takeUpReturn(): Promise<void> {
    const code = returnedCode();
    if (code) await this.client.auth.exchangeCodeForSession(code).catch(() => {});
  }

  async #confirmed(): Promise<Member | null> {
    const { data, error } = await this.client.auth
      .getUser()
      .catch((failure: unknown) => ({ data: null, error: failure }));
    return error ? null : (data?.user ?? null);
  }

  async #check(): Promise<Member> {
    const asked = this.#member?.id;
    const { data, error } = await this.client.auth.getUser();
    if (error && !(isRecord(error) && error.name === "AuthSessionMissingError")) throw error;
    if (!data.user || this.#member?.id !== asked || (asked && data.user.id !== asked)) throw new Error(SIGN_IN_FIRST);
    this.#member = data.user;
    this.#verifiedAt = Date.now();
    return data.user;
  }

  #changed(event: string, member: Member | null): void {
    const before = this.#member?.id;
    this.#member = member;
    if (member?.id !== before) this.#checking = null;
    if (event === "PASSWORD_RECOVERY") this.recovering = true;
    if (this.#settling || event === "INITIAL_SESSION") return;
    scopeAccount(member?.id);
    if (member?.id !== before || event === "SIGNED_OUT" || event === "USER_UPDATED") {
      announce("rerozora:session", { event, userId: member?.id ?? null });
    }
  }
}
