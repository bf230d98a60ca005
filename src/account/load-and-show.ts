import { type Backend, currentMemberId } from "../backend/client";
import { notLoaded } from "../kit/not-loaded";
import { say } from "../kit/status";
import { accountService } from "./account-service";
import { accountProblem } from "./failure-text";

export interface LoadAndShow<Answer> {
  /** Contains a `.status-line`, which says that the answer is loading. */
  panel: HTMLElement;
  load(backend: Backend): Promise<Answer>;
  show(answer: Answer): void;
}

/** Loads something from the service and shows it. If that fails, the member sees why and can try again. */
export async function loadAndShow<Answer>(options: LoadAndShow<Answer>): Promise<void> {
  const { panel, load, show } = options;
  const status = panel.querySelector<HTMLElement>(".status-line");
  const member = currentMemberId();
  say(status, "Loading…", "running");
  try {
    const answer = await load(await accountService());
    if (currentMemberId() !== member) return;
    say(status, "");
    show(answer);
  } catch (failure) {
    if (currentMemberId() !== member) return;
    say(status, "");
    panel.append(notLoaded(accountProblem(failure), () => void loadAndShow(options)));
  }
}
