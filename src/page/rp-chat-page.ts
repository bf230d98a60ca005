import { policyNotice } from "../account/policy-notice";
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
import { DRESSING } from "./groups/dressing";
import { FOUNDATION } from "./groups/foundation";
import { TRANSPORT } from "./groups/transport";

/**
 * The RP chat's own list: an app that fills the window, without the header and the tabs of the other pages. The chat
 * itself comes last, when the transport and everything that dresses its screens are there.
 */
export const RP_CHAT_PAGE: readonly Component[] = [
  ...FOUNDATION,
  internalAccess,
  ...CONNECTION,
  progressPanel,
  rpPhone,
  bottomNavigation,
  webShell,
  policyNotice,
  appPreferences,
  ...DRESSING,
  ...TRANSPORT,
  betaUi,
  textingGate,
  autofillGateway,
  modelCatalog,
  rpChat,
];
