import { characterReview } from "../../../src/creators/character/review-page";
import { creatorPicture } from "../../../src/creators/shared/picture-card";
import { relatedSetup } from "../../../src/creators/shared/related-setup";
import { runPage } from "../../../src/page/run";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [creatorPicture, relatedSetup, characterReview] }));
