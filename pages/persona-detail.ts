import { runPage, standardPage } from "../src/page/run";
import { personaDetail } from "../src/persona-components/pages/persona-detail";

runPage(standardPage({ page: [personaDetail] }));
