/*
 * Runs the standard page unchanged; only the stylesheet is added.
 */
import { runPage } from "../src/page/run";
import "../src/chrome/create/create-page.css";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage());
