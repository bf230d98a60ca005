import { type Backend, currentMemberId } from "../backend/client";
import { notLoaded } from "../kit/not-loaded";
import { say } from "../kit/status";
import { accountService } from "./account-service";
import { connectedProblem } from "./failure-text";

export interface Question<Answer> {
  /** Holds a `.status-line`, which tells how the asking goes. */
  panel: HTMLElement;
  ask(backend: Backend): Promise<Answer>;
  show(answer: Answer): void;
}

/** Shows what the service holds. A failure is said as it is, and the member can ask again. */
export async function askAndShow<Answer>(question: Question<Answer>): Promise<void> {
  const { panel, ask, show } = question;
  const status = panel.querySelector<HTMLElement>(".status-line");
  const asker = currentMemberId();
  say(status, "Loading…", "running");
  try {
    const answer = await ask(await accountService());
    if (currentMemberId() !== asker) return;
    say(status, "");
    show(answer);
  } catch (failure) {
    if (currentMemberId() !== asker) return;
    say(status, "");
    panel.append(notLoaded(connectedProblem(failure), () => void askAndShow(question)));
  }
}
