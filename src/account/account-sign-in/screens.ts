import { latest } from "../../kit/latest";
import { publish } from "../../kit/publish";
import { accountService } from "../account-service";
import { authenticate } from "./authenticate";
import { legalGate } from "./legal-gate";
import type { AccountRoute } from "./routes";

/** Account screens that call the service directly. Each is drawn into the element that the page has for it. */
export interface ConnectedUI extends Partial<OtherScreens> {
  mount(options: { route: AccountRoute; reload: () => void }): Promise<void>;
  /** `done` is called when a member has signed in or out. */
  authenticate(root: HTMLElement, mode: string, done: () => void): void;
  legalGate(root: HTMLElement, done: () => void): Promise<void>;
}

/** Screens that only some pages need. Those pages pass them in. */
export interface OtherScreens {
  support(root: HTMLElement, id: string, section: string): unknown;
  notifications(root: HTMLElement): unknown;
}

declare global {
  interface Window {
    RerozoraConnectedUI?: ConnectedUI;
  }
}

export const connectedScreens =
  (others: Partial<OtherScreens> = {}) =>
  () => {
    const mounts = latest();
    publish("RerozoraConnectedUI", {
      ...others,
      authenticate,
      legalGate,
      async mount({ route, reload }) {
        const current = mounts.start();
        const backend = await accountService();
        if (!current()) return;
        const place = (id: string) => document.getElementById(id);
        const account = place("connected-account");
        const support = place("connected-support");
        const notifications = place("connected-notifications");
        // Only a member can accept policies; anybody else signs in first.
        if (account && route.id === "legal" && backend.user()) void legalGate(account, reload);
        else if (account) authenticate(account, route.id === "legal" ? "login" : route.id, reload);
        if (support) others.support?.(support, route.id, route.section);
        if (notifications) others.notifications?.(notifications);
      },
    });
  };
