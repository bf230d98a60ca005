/*
 * Runs the standard page without adding any parts to it.
 */
import { runPage, standardPage } from "../src/page/run";

runPage(standardPage());
