/*
 * Runs the profile page. The member's own activity is mounted through the social panels after the
 * chrome, and founder access is added after the transport.
 */
import { runPage } from "../src/page/run";
import { profilePage } from "../src/account/profile/profile-page";
import { founderAccess } from "../src/founder/access";
import { standardPage } from "../src/page/standard-page";
import { mountOwnActivity } from "../src/social/mounts/own-activity";
import { socialPanels } from "../src/social/mounts/page-panels";

runPage(
  standardPage({
    page: [profilePage],
    afterChrome: [socialPanels({ "social-activity": mountOwnActivity })],
    afterTransport: [founderAccess],
  }),
);
