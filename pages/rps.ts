/*
 * Runs the RPs page with nothing listed under page: card stars follow the chrome, then the texting
 * gate and live library follow the transport.
 */
import { runPage } from "../src/page/run";
import { cardStars } from "../src/library/favourites/card-stars";
import { liveLibrary } from "../src/library/live-library";
import { standardPage } from "../src/page/standard-page";
import { textingGate } from "../src/texting/gate";

runPage(standardPage({ afterChrome: [cardStars], afterTransport: [textingGate, liveLibrary] }));
