import {
  type AuthError,
  AuthRetryableFetchError,
  type GoTrueClient,
  isAuthRetryableFetchError,
  type Session,
} from "@supabase/auth-js";
import { withTimeout } from "../../kit/wait";
import { PATIENCE } from "./patience";

/** The stored session with a token that is good. Both fail only where the service can't be reached. */
export interface Tokens {
  /** Null when nobody is signed in, or when the service has refused to renew the session. */
  current(): Promise<Session | null>;
  /** After this session's token was refused: one of the same member that hasn't been, if there is any. */
  renewed(refused: Session): Promise<Session | null>;
}

export function tokensOf(auth: GoTrueClient): Tokens {
  type Answer = { data: { session: Session | null }; error: AuthError | null };

  async function settled(asked: Promise<Answer>): Promise<Session | null> {
    // The client library itself goes on trying for half a minute.
    let { data, error } = await withTimeout(asked, PATIENCE, (): never => {
      throw new AuthRetryableFetchError("The account service did not answer in time.", 0);
    });
    // Two windows that wake up renew the same token, and only one of them succeeds: by now its session is stored.
    if (error && !isAuthRetryableFetchError(error)) ({ data, error } = await auth.getSession());
    if (isAuthRetryableFetchError(error)) throw error;
    return data.session;
  }

  const current = () => settled(auth.getSession());

  return {
    current,
    async renewed(refused) {
      let session = await current();
      // The device's clock can be behind, and take a token for good that has run out.
      if (session?.access_token === refused.access_token) session = await settled(auth.refreshSession());
      const isOther = session?.user.id !== refused.user.id || session.access_token === refused.access_token;
      return isOther ? null : session;
    },
  };
}
