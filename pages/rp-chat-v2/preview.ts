/*
 * Runs the offline chat from its own ready-made page list.
 */
import { runPage } from "../../src/page/run";
import { OFFLINE_CHAT_PAGE } from "../../src/page/offline-chat-page";

runPage(OFFLINE_CHAT_PAGE);
