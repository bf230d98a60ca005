/** Short answers for the support page's first screen. They also replace the help centre until that is published. */
export interface Topic {
  title: string;
  /** The category in the published help centre that has guides on this topic. */
  category: string;
  answer: string;
}

const TOPICS: readonly Topic[] = [
  {
    title: "Account & Login",
    category: "account",
    answer:
      "To reset your password, choose “Forgot password?” on the login page. You can change your name and handle under Profile. To see your account information or delete your account, go to Settings › Account.",
  },
  {
    title: "Subscriptions & Payments",
    category: "billing",
    answer:
      "Plans, allowances, cancelling and refunds are explained under Settings › About › Legal & Support. When you write to us about a payment, include your purchase reference but never your card number.",
  },
  {
    title: "App Features",
    category: "rp-command-center",
    answer:
      "The Library has stories you can play, and My RPs has the ones you’ve started. Inside a story, the button at the top right opens the RP Control Centre, where you’ll find all its tools and settings.",
  },
  {
    title: "Creating Characters & Scenarios",
    category: "characters-scenarios",
    answer:
      "Open Create and choose what to make. The simple way takes just a few lines. The advanced way guides you through several steps, and you can stop and continue later because your draft is saved on this device.",
  },
  {
    title: "Troubleshooting",
    category: "troubleshooting",
    answer:
      "If a reply doesn’t arrive, check your connection and press Retry. Your message won’t be lost. If a page looks wrong, reload it. If that doesn’t help, use Contact Us to tell us which page it was and what you did.",
  },
  {
    title: "Community Guidelines",
    category: "safety",
    answer:
      "You’ll find the rules, your safety record and your appeals under Rules, strikes & appeals. To report a character or scenario, open it and choose Report.",
  },
];

export const topicsFor = (words: string): Topic[] =>
  TOPICS.filter(({ title, answer }) => `${title} ${answer}`.toLowerCase().includes(words.toLowerCase()));
