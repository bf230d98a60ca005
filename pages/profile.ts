import { profilePage } from "../src/account/profile/profile-page";
import { founderAccess } from "../src/founder/access";
import { runPage } from "../src/page/run";
import { standardPage } from "../src/page/standard-page";
import { mountProfileActivity } from "../src/social/mounts/activity";
import { socialPlaces } from "../src/social/mounts/places";

runPage(
  standardPage({
    page: [profilePage],
    afterChrome: [
      socialPlaces({
        "social-activity": async (mount) => mountProfileActivity({ ...mount, userId: await mount.api.me() }),
      }),
    ],
    afterTransport: [founderAccess],
  }),
);
