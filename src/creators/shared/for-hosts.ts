import { creatorPicture } from "./picture-card";
import { relatedSetup } from "./related-setup";

/** What every creator page offers to hosts. */
export const FOR_HOSTS = [creatorPicture, relatedSetup];
