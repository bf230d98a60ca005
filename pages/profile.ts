import { profilePage } from "../src/account/profile/profile-page";
import { founderAccess } from "../src/founder/access";
import { runPage } from "../src/page/run";
import { standardPage } from "../src/page/standard-page";

runPage(standardPage({ page: [profilePage], afterTransport: [founderAccess] }));
