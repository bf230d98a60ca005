/** Short answers for the support page's first screen. They also replace the help centre until that is published. */
export interface Topic {
  /**
   * Shown as the link text and also sent in the address as `topic`. Since `topicsFor` searches
   * titles, the short help finds the entry again by it.
   */
  title: string;
  /** The category in the published help centre that has guides on this topic. */
  category: string;
  /**
   * Plain text that is searched along with the title, so its wording decides which words find the
   * topic.
   */
  answer: string;
}

/**
 * Shown in this order, in the hub as well as in the short help. Each category must be an id that
 * the help centre's catalogue knows, because the hub's links pass it on.
 */
const TOPICS: readonly Topic[] = [
  {
    title: "Account & Login",
    category: "account",
    answer:
      "For a new password, press “Forgot password?” on the login page. Change your name and handle under Profile, and ask for your data or your account’s deletion under Settings › Account.",
  },
  {
    title: "Subscriptions & Payments",
    category: "billing",
    answer:
      "You’ll find plans, cancelling and refunds under Settings › About › Legal & Support. If you write to us about a payment, include the purchase reference, but never your card number.",
  },
  {
    title: "App Features",
    category: "rp-command-center",
    answer:
      "Library has the stories you can play, and My RPs has the ones you’ve started. In a story, the three dots at the top right open the RP Control Centre with everything you can change.",
  },
  {
    title: "Creating Characters & Scenarios",
    category: "characters-scenarios",
    answer:
      "Open Create and choose what to make. The simple way takes a few lines; the advanced way has steps that you can leave and come back to, because your draft stays on this device.",
  },
  {
    title: "Troubleshooting",
    category: "troubleshooting",
    answer:
      "If a reply doesn’t arrive, check your connection and press Retry. Your message won’t be lost. If a page looks wrong, reload it. If that doesn’t help, tell us about it under Contact Us.",
  },
  {
    title: "Community Guidelines",
    category: "safety",
    answer:
      "You’ll find the rules, your strikes and your appeals under Rules, strikes & appeals. To report a character or scenario, press Preview on its card in the Library, then Report.",
  },
];

/**
 * Ignores case and looks for the words as one phrase, spaces included. "library" finds "App
 * Features" and "Community Guidelines" through their answers, and an empty text finds all six
 * topics.
 */
export const topicsFor = (words: string): Topic[] =>
  TOPICS.filter(({ title, answer }) => `${title} ${answer}`.toLowerCase().includes(words.toLowerCase()));
