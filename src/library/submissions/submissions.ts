import { isHttps, isPictureData } from "../../kit/address";
import { localTime } from "../../kit/local-time";
import { isRecord, looseTextOf, textOf } from "../../kit/read";
import type { ReviewFacts } from "./policy";

/** A character or scenario that the member has submitted for review, as the host page provides it. */
export interface Submission extends ReviewFacts {
  id: string;
  type: "character" | "scenario";
  status: string;
  title: string;
  /** The picture's address or data, or empty if the page can't show it. */
  image: string;
  visibility: string;
  /** Local date and time, or empty. */
  date: string;
  version: string;
  publishedVersion: string;
  feedback: string;
  creationId: unknown;
}

export const readSubmissions = (items: unknown): Submission[] =>
  (Array.isArray(items) ? items : []).flatMap((item: unknown) => {
    if (!isRecord(item) || typeof item.id !== "string") return [];
    const { type } = item;
    if (type !== "character" && type !== "scenario") return [];
    return {
      id: item.id,
      type,
      status: textOf(item.status),
      title: textOf(item.title),
      image: isHttps(item.image) || isPictureData(item.image) ? textOf(item.image) : "",
      visibility: textOf(item.visibility),
      date: localTime(looseTextOf(item.updatedAt)) || localTime(looseTextOf(item.submittedAt)),
      version: looseTextOf(item.version),
      publishedVersion: looseTextOf(item.publishedVersion),
      feedback: textOf(item.feedback),
      creationId: item.creationId,
      revisionPermitted: item.revisionPermitted,
      appealPermitted: item.appealPermitted,
    };
  });
