import type { Backend } from "../../backend/client";
import { PROVIDER_NAMES, type Provider } from "../../backend/transport/sign-in";
import { whileBusy } from "../../kit/busy";
import { html, type Markup } from "../../kit/html";
import { say } from "../../kit/status";
import { whenPageRestored, whenPageVisible } from "../../kit/wait";
import { signInProblem } from "../failure-text";
import { providerMark } from "./provider-marks";

/** Buttons to sign in with a provider. They are hidden until the service has said which providers it offers. */
export const providerButtons = (divider: string, offered: readonly Provider[]): Markup => html`
  <div class="auth-providers" hidden>
    <p class="auth-divider"><span>${divider}</span></p>
    ${offered.map(
      (provider) => html`
        <button type="button" class="button quiet wide" data-provider="${provider}" hidden>
          ${providerMark(provider)}Continue with ${PROVIDER_NAMES[provider]}</button>`,
    )}
  </div>`;

export interface ProviderPlace {
  service: () => Promise<Backend>;
  status: HTMLElement | null;
  /** Reports a failure on a screen without a status line. */
  failed?: (title: string, sentence: string) => void;
}

export function offerProviders(root: ParentNode, { service, status, failed }: ProviderPlace): void {
  const area = root.querySelector<HTMLElement>(".auth-providers");
  if (!area) return;
  const buttons = Array.from(area.querySelectorAll<HTMLButtonElement>("[data-provider]"));
  const show = (offers: (provider: string) => boolean) => {
    for (const button of buttons) button.hidden = !offers(button.dataset.provider ?? "");
    area.hidden = buttons.every(({ hidden }) => hidden);
  };
  // If the service doesn't answer, all buttons are shown: a press on one asks again and reports the problem.
  service()
    .then((backend) => backend.providers())
    .then(
      (on) => show((provider) => on[provider] === true),
      () => show(() => true),
    );

  for (const button of buttons) {
    const provider = button.dataset.provider as Provider;
    button.addEventListener("click", async () => {
      const { done } = await whileBusy(
        { controls: [button], status, running: OPENING, failed: signInProblem },
        async () => {
          try {
            const box = root.querySelector<HTMLInputElement>("[name=remember]");
            await (await service()).signInProvider(provider, { remember: box?.checked ?? true });
          } catch (failure) {
            failed?.(`Continue with ${PROVIDER_NAMES[provider]}`, signInProblem(failure));
            throw failure;
          }
        },
      );
      // The line stays while the provider's page loads. The member may come back from there without signing in.
      if (done) say(status, OPENING, "running");
    });
  }
  const clearOpening = () => {
    if (status?.textContent === OPENING) say(status, "");
  };
  whenPageRestored(clearOpening);
  // The installed app opens the provider's page in another window, so this page isn't loaded again.
  whenPageVisible(clearOpening);
}

const OPENING = "Opening secure sign-in…";
