import { RP_CHAT_PAGE } from "../../src/page/rp-chat-page";
import { runPage } from "../../src/page/run";

runPage(RP_CHAT_PAGE);
