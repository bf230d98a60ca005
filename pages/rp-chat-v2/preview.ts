import { OFFLINE_CHAT_PAGE } from "../../src/page/offline-chat-page";
import { runPage } from "../../src/page/run";

runPage(OFFLINE_CHAT_PAGE);
