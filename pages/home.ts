/*
 * Runs the home page from components that other pages use too, with nothing listed under page. The
 * discovery model goes in early, the social components, filters and stars after the chrome, and
 * the live library and founder access after the transport. The social panels get one mount of this
 * page's own, for the announcement.
 */
import { runPage } from "../src/page/run";
import { filtersPanel } from "../src/discovery/filters-panel";
import { discoveryModel } from "../src/discovery/model";
import { founderAccess } from "../src/founder/access";
import { cardStars } from "../src/library/favourites/card-stars";
import { liveLibrary } from "../src/library/live-library";
import { standardPage } from "../src/page/standard-page";
import { socialData } from "../src/social/data";
import { followedCreators } from "../src/social/followed-creators";
import { mountHomeAnnouncement } from "../src/social/mounts/announcement";
import { socialPanels } from "../src/social/mounts/page-panels";
import { socialSafety } from "../src/social/safety";

runPage(
  standardPage({
    early: [discoveryModel],
    afterChrome: [
      socialSafety,
      socialData,
      followedCreators,
      socialPanels({ "social-announcement": mountHomeAnnouncement }),
      filtersPanel,
      cardStars,
    ],
    afterTransport: [liveLibrary, founderAccess],
  }),
);
