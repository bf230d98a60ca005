/*
 * Runs the detail view of a favourite as a standard page, with the favourites data listed before
 * the view.
 */
import { runPage } from "../src/page/run";
import { favouriteDetail } from "../src/library/favourites/favourite-detail";
import { favouritesData } from "../src/library/favourites/favourites-data";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [favouritesData, favouriteDetail] }));
