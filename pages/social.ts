/*
 * Runs the social hub, with all its components listed after the chrome. Contracts, safety and data
 * come first, then push, the kit, the mounts and messaging, and the hub stands last. The hub
 * receives the conversation and people views merged into one object, so if both had a view under
 * the same key, the one from the people views would win.
 */
import { runPage } from "../src/page/run";
import { memberMessaging } from "../src/host-messaging/host-api";
import { standardPage } from "../src/page/standard-page";
import { socialContracts } from "../src/social/contracts";
import { conversationViews } from "../src/social/conversations/views";
import { socialData } from "../src/social/data";
import { socialHub } from "../src/social/hub/hub";
import { socialKit } from "../src/social/kit/host-api";
import { socialMounts } from "../src/social/mounts/host-api";
import { socialPanels } from "../src/social/mounts/page-panels";
import { socialComponents } from "../src/social/people/mount-likes-and-comments";
import { peopleViews } from "../src/social/people/views";
import { profileSharing } from "../src/social/profile-share";
import { socialPush } from "../src/social/push";
import { socialSafety } from "../src/social/safety";

runPage(
  standardPage({
    afterChrome: [
      socialContracts,
      socialSafety,
      socialData,
      socialPush,
      socialKit,
      socialMounts,
      memberMessaging,
      profileSharing,
      socialComponents,
      socialPanels({}),
      socialHub({ ...conversationViews, ...peopleViews }),
    ],
  }),
);
