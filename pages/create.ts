import "../src/chrome/create/create-page.css";
import { runPage, standardPage } from "../src/page/run";

runPage(standardPage());
