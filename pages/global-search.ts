/*
 * Runs the search page. It has no component of its own under page: the discovery model goes in
 * early, the filters, stars and social panels after the chrome, and the live library and search
 * focus after the transport.
 */
import { runPage } from "../src/page/run";
import { filtersPanel } from "../src/discovery/filters-panel";
import { discoveryModel } from "../src/discovery/model";
import { cardStars } from "../src/library/favourites/card-stars";
import { liveLibrary } from "../src/library/live-library";
import { searchFocus } from "../src/library/search-focus";
import { standardPage } from "../src/page/standard-page";
import { socialPanels } from "../src/social/mounts/page-panels";

runPage(
  standardPage({
    early: [discoveryModel],
    afterChrome: [filtersPanel, cardStars, socialPanels({})],
    afterTransport: [liveLibrary, searchFocus],
  }),
);
