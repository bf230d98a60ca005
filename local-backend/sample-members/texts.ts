/** Three of the library's authors, and what they write. Each sends these texts in order and then stops answering. */
export const SAMPLE_MEMBERS: Record<string, readonly string[]> = {
  // Hollis Grey
  "c2ea7000-0000-4000-8000-000000000001": [
    "Hello, and welcome. I keep the lighthouse stories around here. What are you writing?",
    "That sounds like it wants bad weather. Most things do.",
    "If you ever need a keeper who won't answer questions, Ines Halloran is in the library. She's yours to borrow.",
    "The kettle is on and chapter four is not. I'll read yours when the lamp is trimmed.",
  ],
  // Imara Voss
  "c2ea7000-0000-4000-8000-000000000002": [
    "Thanks for letting me in! I'm looking for people who argue about dinner on spaceships.",
    "Good. You're crew. Who cooks?",
    "I'll put that in the log and deny it later. Back to the engine room with me.",
  ],
  // Rosalind Tanaka
  "c2ea7000-0000-4000-8000-000000000004": [
    "How lovely of you to write. Sit anywhere, the cat moves.",
    "Oh, I like that. Small stories are the ones people come back to.",
    "I have buns in the oven. Write to me when there's a next page.",
  ],
};

export const isSampleMember = (id: string | undefined): id is string =>
  id !== undefined && Object.hasOwn(SAMPLE_MEMBERS, id);

export const [HOLLIS = "", IMARA = "", ROSALIND = ""] = Object.keys(SAMPLE_MEMBERS);
