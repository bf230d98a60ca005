import { runPage, standardPage } from "../src/page/run";
import { personasPage } from "../src/persona-components/pages/personas";

runPage(standardPage({ page: [personasPage] }));
