import { profilePage } from "../src/account/profile/profile-page";
import { runPage, standardPage } from "../src/page/run";

runPage(standardPage({ page: [profilePage] }));
