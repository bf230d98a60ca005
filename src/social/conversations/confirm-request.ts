import { confirm } from "../kit/sheet";

/** Said before a message request is sent, and while it waits for an answer. */
export const ONCE_ACCEPTED = "You can message each other once they accept.";

/** Asks before a message request is sent: a declined one can't be repeated, so nobody should send one by accident. */
export const confirmMessageRequest = (handle: string): Promise<boolean> =>
  confirm({ title: `Send @${handle} a message request?`, body: ONCE_ACCEPTED, confirmLabel: "Send request" });
