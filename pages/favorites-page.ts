/*
 * Runs the list of favourites as a standard page, with the favourites data listed before it.
 */
import { runPage } from "../src/page/run";
import { favouritesData } from "../src/library/favourites/favourites-data";
import { favouritesPage } from "../src/library/favourites/favourites-page";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [favouritesData, favouritesPage] }));
