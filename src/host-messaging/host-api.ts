import * as components from "../chat-ui/ui-components";
import { escapeText } from "../kit/html";
import { publish } from "../kit/publish";
import { RerozoraMessagingApi, socialToRpBubbles } from "../social/transport/messaging-api";
import { rerozoraRpUiAdapter, validateRpUiAdapter } from "./adapter";
import type { MessagesOptions } from "./screens/mount";

/** Everything a host needs to show conversations between members on its own pages. */
const MESSAGING = {
  RerozoraMessagingApi,
  socialToRpBubbles,
  validateRpUiAdapter,
  /** Loaded on demand: the app's own pages use the hub's screens instead. */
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
