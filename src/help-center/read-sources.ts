/*
 * Turns Markdown sources into the one record that the help centre is drawn from and searched in.
 * The questions are read first, because a guide names its related questions by id and gets the
 * matching records built in. Each guide is cut at its `## ` headings, checked for the sections it
 * needs and written out again as one clean document. Errors name the guide or text at fault and
 * leave no partial result.
 */
import { CATEGORIES, GUIDE_ORDER } from "./catalogue";
import type { HelpArticle, HelpContent, HelpFaq } from "./help-record";

/**
 * Reads the guides and questions, which are written as Markdown. Each guide is a file named after its slug, and each
 * category has one file with questions. A missing or misnamed file stops the build.
 */
export function readHelp(guides: ReadonlyMap<string, string>, questions: ReadonlyMap<string, string>): HelpContent {
  const faqs = CATEGORIES.flatMap(({ id }) => readQuestions(id, sourceOf(questions, id)));
  // Guides come in the order of `GUIDE_ORDER`, while categories and questions follow `CATEGORIES`.
  // An id that `CATEGORIES` lacks adds no guides.
  const articles = GUIDE_ORDER.flatMap((category) => {
    const found = CATEGORIES.find(({ id }) => id === category);
    return (found?.guides ?? []).map((slug) =>
      readGuide(slug, sourceOf(guides, slug), category, found?.name ?? "", faqs),
    );
  });
  return {
    schema_version: "rerozora.help-center.v1",
    locale: "en",
    title: "REROZORA Help Center",
    intro: "Guides and quick answers for every part of your stories. If you can’t find what you need, write to us.",
    categories: CATEGORIES.map(({ id, name, description, guides: slugs }) => ({
      id,
      name,
      description,
      article_ids: slugs.map((slug) => `hc-${slug}`),
    })),
    articles,
    faqs,
  };
}

/**
 * A missing text throws, but an empty one passes here. Trimming puts the first heading at the very
 * start, so the split at `## ` yields an empty first part.
 */
function sourceOf(files: ReadonlyMap<string, string>, name: string): string {
  const text = files.get(name);
  if (text === undefined) throw new Error(`The help centre has no text "${name}".`);
  return text.trim();
}

/** `## faq-persona`, the question on the next line, and after a blank line its answer. */
const readQuestions = (category: string, text: string): HelpFaq[] =>
  text.split(/^## /m).flatMap((part) => {
    // Blank lines are dropped before the parts are named, so an answer of several paragraphs
    // becomes one, joined by spaces. The empty part before the first heading has no id and is left
    // out.
    const [id = "", question = "", ...answer] = part.split("\n").filter((line) => line.trim() !== "");
    return id ? [{ id: id.trim(), category, question, answer: answer.join(" ") }] : [];
  });

function readGuide(slug: string, text: string, category: string, label: string, faqs: readonly HelpFaq[]): HelpArticle {
  // The title's single `#` doesn't match the split, so title and summary stay together in `head`.
  const [head = "", ...sections] = text.split(/^## /m);
  const [title = "", summary = ""] = head.split("\n").filter((line) => line.trim() !== "");
  const section = (name: string): string => {
    // The line break in the comparison demands the full heading: "Helpful tips" isn't taken for
    // "Helpful tip".
    const found = sections.find((each) => each.startsWith(`${name}\n`));
    if (!found) throw new Error(`The guide "${slug}" has no section "${name}".`);
    return found.slice(name.length).trim();
  };
  // One line is one item, without its marker: "2. Open Create" becomes "Open Create". An item must
  // therefore not wrap onto a second line.
  const items = (name: string) =>
    section(name)
      .split("\n")
      .filter((line) => line.trim() !== "")
      .map((line) => line.replace(/^(?:-|\d+\.)\s+/, ""));
  // An unknown id stops the build here instead of leaving a gap in the guide.
  const related = items("Related questions").map((id) => {
    const faq = faqs.find((each) => each.id === id);
    if (!faq) throw new Error(`The guide "${slug}" names a question that doesn't exist: ${id}.`);
    return faq;
  });
  const guide = {
    title: title.replace(/^# /, ""),
    summary,
    beginner: section("Beginner guide"),
    advanced: items("Advanced guide"),
    walkthrough: items("Follow along"),
    exercise: section("Try it yourself"),
    help_tip: section("Helpful tip"),
  };
  return {
    id: `hc-${slug}`,
    slug,
    category,
    ...guide,
    faq_ids: related.map(({ id }) => id),
    category_label: label,
    body_markdown: asMarkdown(guide, related),
    reading_minutes: 2,
    related_faqs: related,
  };
}

type GuideTexts = Pick<
  HelpArticle,
  "title" | "summary" | "beginner" | "advanced" | "walkthrough" | "exercise" | "help_tip"
>;

/** The whole guide as one document, for readers outside the site. */
const asMarkdown = (guide: GuideTexts, related: readonly HelpFaq[]): string => {
  // Markers were removed on reading and are added anew, so steps are numbered by position,
  // whatever numbers the source had.
  const listed = (lines: readonly string[]) => lines.map((line) => `- ${line}`).join("\n");
  const blocks = [
    `# ${guide.title}`,
    guide.summary,
    "## Beginner guide",
    guide.beginner,
    "## Advanced guide",
    listed(guide.advanced),
    "## Follow along",
    guide.walkthrough.map((step, at) => `${at + 1}. ${step}`).join("\n"),
    "## Try it yourself",
    guide.exercise,
    "## Helpful tip",
    guide.help_tip,
    "## Related questions",
    listed(related.map(({ question }) => question)),
  ];
  return `${blocks.join("\n\n")}\n`;
};
