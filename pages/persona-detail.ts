import { runPage } from "../src/page/run";
import { wantedOwnStart } from "../src/creators/playing/wanted-own";
import { standardPage } from "../src/page/standard-page";
import { personaDetail } from "../src/persona-components/pages/persona-detail";
import { onceThereIsAPersona, wantedStart } from "../src/starting/wanted-start";

runPage(standardPage({ page: [personaDetail], afterTransport: [onceThereIsAPersona(wantedStart, wantedOwnStart)] }));
