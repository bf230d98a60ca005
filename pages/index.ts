import { arrival, arrivedByLink } from "../src/account/arrival";
import { openHome } from "../src/account/leave";
import { accountPage, runPage } from "../src/page/run";

runPage(accountPage({ afterTransport: [() => void (arrivedByLink() ? arrival() : openHome())] }));
