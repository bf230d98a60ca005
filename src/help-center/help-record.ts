/** The whole content of the help centre. */
export interface HelpContent {
  schema_version: "rerozora.help-center.v1";
  locale: "en";
  title: string;
  intro: string;
  categories: HelpCategory[];
  articles: HelpArticle[];
  faqs: HelpFaq[];
}

export interface HelpCategory {
  id: string;
  name: string;
  description: string;
  article_ids: string[];
}

/** One guide. `beginner` and `advanced` may contain bold terms; everything else is plain text. */
export interface HelpArticle {
  id: string;
  slug: string;
  category: string;
  title: string;
  summary: string;
  beginner: string;
  advanced: string[];
  walkthrough: string[];
  exercise: string;
  help_tip: string;
  faq_ids: string[];
  category_label: string;
  body_markdown: string;
  reading_minutes: number;
  related_faqs: HelpFaq[];
}

export interface HelpFaq {
  id: string;
  category: string;
  question: string;
  answer: string;
}
