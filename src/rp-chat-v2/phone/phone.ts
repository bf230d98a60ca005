/*
 * Publishes the phone on the window and holds at most one open phone at a time. The conversations
 * are created once and passed to each opening, and their callbacks do nothing while no phone is
 * open. Setup has to come first, because `canShow()` is false until it has supplied the app.
 */
import { onPageEvent } from "../../kit/events";
import { findPublished, publish } from "../../kit/publish";
import type {} from "../../texting/gate";
import type { RpChatApp } from "../app/app-types";
import { phoneConversations } from "./conversations";
import { type OpenPhone, openPhone } from "./open-phone";

/** The phone within the open story. */
export interface RpPhone {
  canShow(): boolean;
  open(): void;
  close(handsOver?: boolean): void;
}

declare global {
  interface Window {
    RerozoraRPPhone?: RpPhone;
    /** Tells the phone which story it belongs to. */
    setupRerozoraRPPhone?: (app: RpChatApp) => void;
  }
}

export function rpPhone(): void {
  let app: RpChatApp | null = null;
  let phone: OpenPhone | null = null;
  const conversations = phoneConversations({
    draw: () => phone?.draw(),
    showStatus: (text) => phone?.showStatus(text),
  });

  // A missing distribution counts as "direct", and capitals make no difference, so "Play" is
  // refused like "play". Without a published gate the answer is false.
  const canShow = (): boolean => {
    const distribution = String(window.RerozoraFrontendConfig?.distribution ?? "direct").toLowerCase();
    return app !== null && distribution !== "play" && findPublished("RerozoraTextingGate")?.granted() === true;
  };

  function open(): void {
    if (phone || !canShow() || !app?.model.activeId) return;
    const closed = () => {
      phone = null;
    };
    phone = openPhone(app, { conversations, canShow, closed });
  }

  const close = (handsOver?: boolean) => phone?.close(handsOver);

  publish("RerozoraRPPhone", { canShow, open, close });
  publish("setupRerozoraRPPhone", (opened) => {
    app = opened;
    // The events only prompt a new check. A phone that may no longer be shown closes without a
    // handover.
    const closeWhenForbidden = () => {
      if (!canShow()) close(false);
    };
    onPageEvent("rerozora:rp-phone-gate", closeWhenForbidden);
    onPageEvent("rerozora:session", closeWhenForbidden);
    // Back leads to another screen of the story, where nobody expects the phone.
    window.addEventListener("popstate", () => close());
  });
}
