import { arrival, arrivedByLink } from "../src/account/arrival";
import { openHome } from "../src/account/open-home";
import { accountPage } from "../src/page/account-page";
import { runPage } from "../src/page/run";

runPage(accountPage(() => void (arrivedByLink() ? arrival() : openHome())));
