/*
 * Runs the RP chat from a page list that is put together elsewhere.
 */
import { runPage } from "../../src/page/run";
import { RP_CHAT_PAGE } from "../../src/page/rp-chat-page";

runPage(RP_CHAT_PAGE);
