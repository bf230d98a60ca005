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
      "“Forgot password?” on the login page sends you a link for a new password. Your name and handle are under Profile; your data and your account’s deletion are under Settings › Account.",
  },
  {
    title: "Subscriptions & Payments",
    category: "billing",
    answer:
      "Plans, allowances, cancelling and refunds are explained under Settings › About › Legal & Support. Include your purchase reference when you write to us about a payment, and never your card number.",
  },
  {
    title: "App Features",
    category: "rp-command-center",
    answer:
      "Library holds the stories you can play, My RPs the ones you have begun. Inside a story, the button at the top right opens the RP Control Centre with everything you can steer.",
  },
  {
    title: "Creating Characters & Scenarios",
    category: "characters-scenarios",
    answer:
      "Open Create and choose what to make. The simple way asks for a few lines; the advanced way leads through steps that you can leave and take up again, since your draft stays on this device.",
  },
  {
    title: "Troubleshooting",
    category: "troubleshooting",
    answer:
      "If a reply doesn’t arrive, check your connection and press Retry: your words are kept. If a page looks wrong, reload it; if it stays wrong, tell us the page and what you did under Contact Us.",
  },
  {
    title: "Community Guidelines",
    category: "safety",
    answer:
      "The rules, your own safety record and your appeals are under Rules, strikes & appeals. To report a character or scenario, open it and choose Report.",
  },
];

export const topicsFor = (words: string): Topic[] =>
  TOPICS.filter(({ title, answer }) => `${title} ${answer}`.toLowerCase().includes(words.toLowerCase()));
