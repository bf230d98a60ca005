/** What each module is for. In a story, the app's header shows this text. On a page of its own, the module does. */
export const ABOUT = {
  cast: "View and edit the characters in this RP. Texting/VIP variants are merged into the same character.",
  relationships:
    "Each relationship is its own story. Track trust, affection, tension, shared history and how bonds evolve.",
  memories:
    "Meaningful experiences and conversations remembered across your story. The moments that make every character feel real.",
  knowledge:
    "Information, clues, beliefs, suspicions and unanswered questions from your RP. What is known stays separate from what is only suspected.",
  scenes:
    "Manage the current scene, locations, character presence and scene history. Scene information follows your accepted RP.",
};
