/*
 * Searches guides and questions with one shared test, so that both obey the same rules for
 * category and term. The content itself isn't changed.
 */
import type { HelpArticle, HelpContent, HelpFaq } from "./help-record";

/** The guides and questions of a category, or of all, that contain the search term. */
export function helpFor(
  { articles, faqs }: Pick<HelpContent, "articles" | "faqs">,
  category: string | null,
  term: string,
): { articles: HelpArticle[]; faqs: HelpFaq[] } {
  // `term` must already be in lower case. An empty term matches everything, which leaves the
  // category alone to decide.
  const matches = (belongsTo: string, words: readonly string[]) =>
    (!category || belongsTo === category) && words.join(" ").toLocaleLowerCase().includes(term);
  return {
    articles: articles.filter((guide) => matches(guide.category, wordsOf(guide))),
    faqs: faqs.filter(({ category: ownCategory, question, answer }) => matches(ownCategory, [question, answer])),
  };
}

/**
 * Includes related answers, so a guide is also found through its questions. Ids are left out.
 */
const wordsOf = (guide: HelpArticle): string[] => [
  guide.title,
  guide.summary,
  guide.beginner,
  ...guide.advanced,
  ...guide.walkthrough,
  guide.exercise,
  guide.help_tip,
  ...guide.related_faqs.map(({ question, answer }) => `${question} ${answer}`),
];
