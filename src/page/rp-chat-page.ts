import { transport } from "../backend/client";
import { cloudSync } from "../backend/cloud-sync/cloud-sync";
import { connection } from "../backend/connection";
import { consent } from "../backend/consent";
import { crashReporting } from "../backend/error-reports";
import { frontendConfig } from "../backend/frontend-config";
import { progressPanel } from "../backend/progress/panel";
import { backPass } from "../chrome/back/back-pass";
import { controlPlaces } from "../chrome/back/control-places";
import { edgeSwipe } from "../chrome/back/edge-swipe";
import { historyTrail } from "../chrome/back/history-trail";
import { rpEntryAndExit } from "../chrome/back/rp-entry";
import { decorate } from "../chrome/icons/decorate";
import { iconRegistry } from "../chrome/icons/registry";
import { editingMode } from "../chrome/menus/editing-mode";
import { themedSelects } from "../chrome/menus/themed-selects";
import { bottomNavigation } from "../chrome/navigation/bottom-navigation";
import { appPreferences } from "../chrome/preferences/apply";
import { infrastructureLayer } from "../infrastructure/browser";
import { infrastructureCore } from "../infrastructure/core";
import { founderSections } from "../infrastructure/founder";
import { internalAccess } from "../rp-chat-v2/page/internal-access";
import { rpChat } from "../rp-chat-v2/page/open-story-page";
import { userMessageFormat } from "../rp-chat-v2/page/user-message-format";
import type { Component } from "./run";
import { startupReady } from "./startup-ready";

/**
 * The RP chat's own list: an app that fills the window, without the header and the tabs of the other pages. The chat
 * itself comes last, when the transport and everything that dresses its screens are there.
 */
export const RP_CHAT_PAGE: readonly Component[] = [
  frontendConfig,
  editingMode,
  infrastructureCore,
  infrastructureLayer,
  founderSections,
  internalAccess,
  consent,
  connection,
  crashReporting,
  progressPanel,

  historyTrail,
  edgeSwipe,
  // The add-ons and hosts of the chat's screens belong here: the chat finds them by name once it has opened.
  bottomNavigation,
  backPass,
  themedSelects,
  userMessageFormat,
  appPreferences,
  iconRegistry,
  decorate,
  controlPlaces,
  rpEntryAndExit,

  startupReady,
  transport,
  cloudSync,
  rpChat,
];
