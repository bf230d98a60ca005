import { policyNotice } from "../account/policy-notice";
import { transport } from "../backend/client";
import { cloudSync } from "../backend/cloud-sync/cloud-sync";
import { progressPanel } from "../backend/progress/panel";
import { bottomNavigation } from "../chrome/navigation/bottom-navigation";
import { appPreferences } from "../chrome/preferences/apply";
import { autofillGateway } from "../founder/autofill-gateway";
import { betaUi } from "../founder/beta-ui";
import type { Component } from "../kit/component";
import { modelCatalog } from "../rp-chat-v2/offline/tools/model-catalog";
import { internalAccess } from "../rp-chat-v2/page/internal-access";
import { rpChat } from "../rp-chat-v2/page/open-story-page";
import { rpPhone } from "../rp-chat-v2/phone/phone";
import { textingGate } from "../texting/gate";
import { webShell } from "../web/shell";
import { CONNECTION } from "./groups/connection";
import { ENHANCEMENTS } from "./groups/enhancements";
import { FOUNDATION } from "./groups/foundation";
import { startupReady } from "./startup-ready";

/**
 * The components of the RP chat, which fills the window and has none of the other pages' header and tabs. `rpChat` runs
 * right after the transport, so that the story loads while the rest is being set up.
 */
export const RP_CHAT_PAGE: readonly Component[] = [
  ...FOUNDATION,
  internalAccess,
  ...CONNECTION,
  transport,
  rpChat,
  progressPanel,
  rpPhone,
  bottomNavigation,
  webShell,
  policyNotice,
  appPreferences,
  ...ENHANCEMENTS,
  startupReady,
  cloudSync,
  betaUi,
  textingGate,
  autofillGateway,
  modelCatalog,
];
