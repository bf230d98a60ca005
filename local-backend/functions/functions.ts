import { TEXTING_ACTIONS } from "../../src/texting/core/actions";
import { listAnnouncements } from "../account/announcements";
import { reportContent } from "../account/content-reports";
import { storeErrorReport } from "../account/error-reports";
import { listNotifications, markNotificationRead } from "../account/notifications";
import { createTicket, getTicket, listTickets, replyToTicket } from "../account/tickets";
import type { Actions } from "../call";
import { listFeatured } from "../library/creations";
import { generatePicture, uploadPicture } from "../library/pictures";
import { findSources, researchAll, researchFacts } from "../library/research";
import { autofillMemories, autofillState, autofillStatus, planWorld } from "../play/autofill";
import { cloneFromMessage } from "../play/cloning";
import { generate } from "../play/generating";
import { continuityActions, phoneActions } from "../play/phone";
import { startRp } from "../play/starting";
import { accountSync } from "./account-sync";
import { core } from "./core";
import { phoneAccess, texting } from "./texting";
import { write } from "./write";

/** Every server function with its actions; "" stands for a call without an action. Long tables have their own files. */
export const functions: Record<string, Actions> = {
  "zeduzururizi-core": core,
  "zeduzururizi-write": write,
  "zeduzururizi-account-sync": accountSync,
  "zeduzururizi-chat": { generate },
  "zeduzururizi-message-tools": { clone_from_message: cloneFromMessage },
  "zeduzururizi-rp-state-autofill": { "": autofillState },
  "zeduzururizi-world-autofill": { plan: planWorld, status: autofillStatus },
  "zeduzururizi-memory-autofill": { "": autofillMemories },
  "zeduzururizi-character-autofill": { resolve: findSources, autofill: researchFacts, "": researchAll },
  "zeduzururizi-start-rp": { "": startRp },
  "zeduzururizi-images": { upload: uploadPicture, generate: generatePicture },
  "zeduzururizi-support": {
    create: createTicket,
    list_mine: listTickets,
    get: getTicket,
    reply: replyToTicket,
    report_content: reportContent,
  },
  "zeduzururizi-rp-phone": { access: phoneAccess, ...phoneActions },
  "zeduzururizi-rp-continuity": continuityActions,
  "zeduzururizi-texting": Object.fromEntries(TEXTING_ACTIONS.map((action) => [action, texting])),
  "zeduzururizi-home-announcements": { "": listAnnouncements },
  "zeduzururizi-notifications": { list: listNotifications, mark_read: markNotificationRead },
  "zeduzururizi-website-featured-scenarios": { "": listFeatured },
  "zeduzururizi-temp-v137-compile": { report: storeErrorReport },
};
