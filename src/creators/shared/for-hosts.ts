import { creatorPicture } from "./picture-card";
import { relatedSetup } from "./related-setup";

/** What hosts find on every page on which something is created. */
export const FOR_HOSTS = [creatorPicture, relatedSetup];
