import { runPage } from "../src/page/run";
import { memberMessaging } from "../src/messaging/published";
import { standardPage } from "../src/page/standard-page";
import { socialContracts } from "../src/social/contracts";
import { conversationViews } from "../src/social/conversations/views";
import { socialData } from "../src/social/data";
import { socialHub } from "../src/social/hub/hub";
import { socialKit } from "../src/social/kit/published";
import { socialPlaces } from "../src/social/mounts/places";
import { socialMounts } from "../src/social/mounts/published";
import { socialComponents } from "../src/social/people/published";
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
      socialPlaces({}),
      socialHub({ ...conversationViews, ...peopleViews }),
    ],
  }),
);
