import * as components from "../conversation/ui-components";
import { escapeText } from "../kit/html";
import { publish } from "../kit/publish";
import { RerozoraMessagingApi, socialToRpBubbles } from "../social/transport/messaging-api";
import { rerozoraRpUiAdapter, validateRpUiAdapter } from "./adapter";
import type { MessagesOptions } from "./screens/mount";

/** Conversations between members for a host that brings pages of its own. */
const MESSAGING = {
  RerozoraMessagingApi,
  socialToRpBubbles,
  validateRpUiAdapter,
  /** The hub has screens of its own, so that no page of the app loads these. */
  mountSocialMessages: async (options: MessagesOptions) =>
    (await import("./screens/mount")).mountSocialMessages(options),
  async startSocialDmFromProfile(
    api: RerozoraMessagingApi,
    memberId: string,
    router: { openSocialThread(id: string): unknown },
  ): Promise<string> {
    const id = await api.createDirect(memberId);
    await router.openSocialThread(id);
    return id;
  },
  rerozoraRpUiAdapter,
  rpUiComponents: Object.freeze({ ...components, esc: (value?: unknown) => escapeText(String(value ?? "")) }),
};

declare global {
  interface Window {
    RerozoraMessaging?: typeof MESSAGING;
  }
}

export const memberMessaging = (): void => void publish("RerozoraMessaging", MESSAGING);
