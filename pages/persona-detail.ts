import { runPage } from "../src/page/run";
import { wantedOwnStart } from "../src/creators/playing/wanted-own";
import { onceThereIsAPersona, wantedStart } from "../src/library/wanted-start";
import { standardPage } from "../src/page/standard-page";
import { personaDetail } from "../src/persona-components/pages/persona-detail";

runPage(standardPage({ page: [personaDetail], afterTransport: [onceThereIsAPersona(wantedStart, wantedOwnStart)] }));
