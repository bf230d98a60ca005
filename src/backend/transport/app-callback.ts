import "./app-callback.css";
import { pageAddress } from "../../kit/address";
import { elementOf, html } from "../../kit/html";
import { messageOf } from "../../kit/read";
import { SIGN_IN_UNFINISHED } from "./return-code";
import type { MemberSession } from "./session";

declare global {
  interface Window {
    /** The installed app calls this with the link by which a sign-in provider's page has led back to the app. */
    handleRerozoraOAuthCallback?: (link: string) => Promise<void>;
  }
}

/** The code of a provider's sign-in, from the link that opens the installed app. */
export function codeOfAppLink(link: string): string {
  const { protocol, host, pathname, searchParams } = new URL(link);
  if (protocol !== "zeduzururizi:" || host !== "auth" || pathname !== "/callback") {
    throw new Error("Invalid sign-in callback.");
  }
  const code = searchParams.get("code");
  if (!code) throw new Error(SIGN_IN_UNFINISHED);
  return code;
}

export function appCallback(session: MemberSession): (link: string) => Promise<void> {
  let notice: HTMLElement | null = null;
  return async (link) => {
    notice?.remove();
    try {
      const code = codeOfAppLink(link);
      await session.ready;
      await session.signInWithCode(code).catch(() => {
        throw new Error(SIGN_IN_UNFINISHED);
      });
      location.replace(pageAddress("home"));
    } catch (failure) {
      const message = messageOf(failure, "Sign-in could not finish. Please try again.");
      notice = elementOf(html`<p class="sign-in-notice" role="alert">${message}</p>`);
      (document.getElementById("connected-account") ?? document.body).append(notice);
    }
  };
}
