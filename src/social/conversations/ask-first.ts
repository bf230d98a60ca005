import { confirm } from "../kit/sheet";

/** What somebody is asked for who hasn't written with the member yet: said before, and while the answer is awaited. */
export const ONCE_ACCEPTED = "You can write to each other once they accept.";

/** Whoever declines does so for good: nobody sends a request by a press that was meant to look. */
export const isRequestMeant = (handle: string): Promise<boolean> =>
  confirm({ title: `Send @${handle} a message request?`, body: ONCE_ACCEPTED, confirmLabel: "Send request" });
