/** What is known when a Back control is pressed. */
export interface BackPress {
  /** The control leaves the RP, and the page knows where to. */
  leavesRp?: boolean;
  /** The control belongs to a step of a form, which keeps what was typed and knows the step before. */
  isStep?: boolean;
  isInRp: boolean;
  /** How many of the RP's screens were opened before this one. */
  rpDepth: number;
  /** How many of the app's pages were opened before this one. */
  appDepth: number;
  historyLength: number;
  hash: string;
}

export type BackDecision = "leave-rp" | "previous-screen" | "previous-page" | "chat" | "my-rps" | "own-way";

/** Decides where a Back control leads. With "own-way", the control does whatever its page has defined. */
export function backDecision(press: BackPress): BackDecision {
  const { isInRp } = press;
  if (press.isStep) return "own-way";
  if (isInRp && press.leavesRp) return "leave-rp";
  if (isInRp && press.rpDepth > 0) return "previous-screen";
  if (press.appDepth > 0 && press.historyLength > 1) return "previous-page";
  if (!isInRp) return "own-way";
  return press.hash && press.hash !== "#/chat" ? "chat" : "my-rps";
}
