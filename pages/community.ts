/*
 * Runs the standard page with two parts after the chrome: the social mounts, then the connected
 * page that receives the community content.
 */
import { runPage } from "../src/page/run";
import { standardPage } from "../src/page/standard-page";
import { communityContent } from "../src/social/community/community";
import { connectedPage } from "../src/social/connected-page";
import { socialMounts } from "../src/social/mounts/host-api";

runPage(
  standardPage({ afterChrome: [socialMounts, connectedPage("Community", "social-page-content", communityContent)] }),
);
