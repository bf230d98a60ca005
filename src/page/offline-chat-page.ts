import { appPreferences } from "../chrome/preferences/apply";
import type { Component } from "../kit/component";
import { offlineChat } from "../rp-chat-v2/offline/open-preview";
import { modelCatalog } from "../rp-chat-v2/offline/tools/model-catalog";
import { ENHANCEMENTS } from "./groups/enhancements";
import { FOUNDATION } from "./groups/foundation";
import { startupReady } from "./startup-ready";

/** The RP chat without the service: it looks the same, and nothing on it connects to anything. */
export const OFFLINE_CHAT_PAGE: readonly Component[] = [
  ...FOUNDATION,
  appPreferences,
  ...ENHANCEMENTS,
  startupReady,
  modelCatalog,
  offlineChat,
];
