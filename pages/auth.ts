import { signInPage } from "../src/account/sign-in-page/page";
import { legalDocumentTexts } from "../src/legal-center/sign-up-texts";
import { entrancePage, runPage } from "../src/page/run";

runPage(entrancePage({ page: [legalDocumentTexts, signInPage] }));
