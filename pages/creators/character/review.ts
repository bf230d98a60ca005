/*
 * Runs the standard page for reviewing a character, with the host parts listed before the review.
 */
import { runPage } from "../../../src/page/run";
import { characterReview } from "../../../src/creators/character/review-page";
import { FOR_HOSTS } from "../../../src/creators/shared/for-hosts";
import { standardPage } from "../../../src/page/standard-page";

runPage(standardPage({ page: [...FOR_HOSTS, characterReview] }));
