import { arrival, arrivedByLink } from "../src/account/arrival";
import { openHome } from "../src/account/leave";
import { entrancePage, runPage } from "../src/page/run";

runPage(entrancePage({ page: [() => void (arrivedByLink() ? arrival() : openHome())] }));
