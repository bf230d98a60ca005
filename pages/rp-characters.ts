/*
 * Runs the gallery as a standard page and adds the stars on its cards after the chrome.
 */
import { runPage } from "../src/page/run";
import { galleryPage } from "../src/library/device-rps/gallery-page";
import { cardStars } from "../src/library/favourites/card-stars";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [galleryPage], afterChrome: [cardStars] }));
