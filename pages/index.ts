import { runPage } from "../src/page/run";
import { arrivedByLink, followMailLink } from "../src/account/mail-link";
import { leaveSignIn } from "../src/account/sign-in-addresses";
import { castChooser } from "../src/creators/cast/chooser";
import { asksForCast } from "../src/creators/cast/chooser-links";
import { cardStars } from "../src/library/favourites/card-stars";
import { accountPage } from "../src/page/account-page";
import { standardPage } from "../src/page/standard-page";

// The site's own address, with no page in it, is the way to Home, and mailed links lead here too.
if (arrivedByLink()) runPage(accountPage(() => void followMailLink()));
else if (asksForCast(location)) runPage(standardPage({ page: [castChooser], afterChrome: [cardStars] }));
else runPage(accountPage(() => void leaveSignIn()));
