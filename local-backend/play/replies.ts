/**
 * Writes the local backend's replies from prepared passages, without a model. The passages fit any story, name the
 * people in it and don't repeat soon.
 */
export interface ReplyRequest {
  /** How far the story has come; neighbouring numbers give different passages. */
  number: number;
  /**
   * Put into the passages as it is; the callers here pass "You" when the story has no persona
   * name.
   */
  persona: string;
  /**
   * May be empty; then a nameless stranger leads the passage.
   */
  cast: string[];
  /**
   * One of the keys of PASSAGES; any other value gives two passages.
   */
  length: string;
  /**
   * Chooses between ANSWERS and CONTINUATIONS for the opening passage.
   */
  answersMember: boolean;
  /** What the member wants for this reply only. */
  directive: string;
}

/**
 * writeReply fills in {lead} and {persona} and no other placeholder. The lists have 8 answers, 7
 * lines of scenery and 5 closings. These lengths share no factor, so the same combination returns
 * only after 280 numbers; for the 6 continuations it is 210.
 */
const ANSWERS = [
  `{lead} listens to the end, which is rarer than it should be. "All right," comes at last, quietly. "Say that again, {persona}, and this time leave nothing out."`,
  `{lead} laughs before deciding whether it was a joke. "You make it sound simple, {persona}. It is not simple. Come here, look."`,
  `The answer takes a moment. {lead} turns a coin over twice, finds the same face both times, and pockets it. "Then we do it your way, {persona}."`,
  `"No," says the face; "yes," say the hands, already reaching for a coat. {lead} has never been good at refusing {persona}, and tonight is no night to start.`,
  `{lead} goes very still. "Who told you that?" There is no anger in it, only arithmetic, and {persona} can watch the sum being done.`,
  `{lead} pours two cups, pushes one across, and keeps a hand on it a little too long. "I hoped you would ask, {persona}. I also hoped you would not."`,
  `For once {lead} has no reply ready. The silence stretches, yawns, and makes itself at home between them until {persona} nearly laughs.`,
  `"That," says the look across the room, "was either very brave or very foolish." {lead} makes space on the bench all the same. "Sit down, {persona}. Both kinds are welcome."`,
];

const CONTINUATIONS = [
  `Time passes the way it does when everyone pretends to be busy. {lead} mends something that was not broken; {persona} counts the steps outside and loses the thread at forty.`,
  `{lead} is the first to notice: the birds have stopped. {persona} follows the look to the window, where nothing is happening, very carefully.`,
  `A knock. Three, then one. {lead} knows that knock, and by the way the colour leaves that face, {persona} would rather not.`,
  `Later, {lead} comes back with rain on both shoulders and a folded note held like something warm. "This was under your door, {persona}. I have not read it. I have read the outside twice."`,
  `The light goes amber, then blue. {lead} hums half of an old song and stops before the line that matters. {persona} knows the other half.`,
  `Something falls over in the next room with great dignity. {lead} and {persona} look at each other. "Your turn," says one of them.`,
];

const SCENERY = [
  "Somewhere near, a clock strikes an hour that cannot be right.",
  "The lamp gutters, thinks better of it, and burns on.",
  "Outside, somebody whistles for a dog that does not come.",
  "The floor remembers every step with a small complaint.",
  "There is a smell of oranges and struck matches, and no reason for either.",
  "The wind tries the door once, politely, and moves along.",
  "Far off, a bell; nearer, a held breath.",
];

const CLOSINGS = [
  "What happens next is up to {persona}.",
  "And there it is, the moment when {persona} could still turn back.",
  "Nobody speaks. Everybody is waiting for {persona}.",
  `"Well, {persona}?"`,
  "The door stands open. {persona} is closest to it.",
];

/**
 * Counts the opening and the scenery, but not the closing paragraph. "Long" therefore gives an
 * opening, two lines of scenery and a closing.
 */
const PASSAGES: Record<string, number> = { Short: 1, Long: 3, "Very Long": 4 };

export function writeReply({ number, persona, cast, length, answersMember, directive }: ReplyRequest): string {
  // With the cast A, B, C and number 4, the rotation starts at 4 % 3 = 1. B leads, and the others
  // are C and A, so the closing paragraph begins with "C and A exchange a glance."
  const [lead = "The stranger by the window", ...others] = rotate(cast, number);
  const company =
    others.length > 0 ? `${listNames(others)} ${others.length > 1 ? "exchange a glance" : "looks up"}.` : "";
  const first = pick(answersMember ? ANSWERS : CONTINUATIONS, number);
  // Takes neighbouring lines and wraps around at the end: number 6 with two lines gives the last
  // one and then the first.
  const scenery = Array.from({ length: (PASSAGES[length] ?? 2) - 1 }, (_, index) => pick(SCENERY, number + index));
  // Without other characters company is empty, and the filter keeps a stray space from the start
  // of the closing.
  const paragraphs = [first, ...scenery, [company, pick(CLOSINGS, number)].filter(Boolean).join(" ")];
  // The names are passed as functions because replaceAll gives "$" a special meaning in a
  // replacement string. A name that contains one is thus inserted unchanged.
  const written = paragraphs.map((text) =>
    text.replaceAll("{lead}", () => lead).replaceAll("{persona}", () => persona),
  );
  // The directive is added after the placeholders are filled, so any braces in it stay as the
  // member typed them.
  return [...written, ...(directive ? [`(${directive})`] : [])].join("\n\n");
}

/**
 * Expects a whole number that isn't negative, as a count of messages is.
 */
function pick(texts: string[], number: number): string {
  return texts[number % texts.length] ?? "";
}

/** Changes who comes first, so that each character leads a passage in turn. */
function rotate(cast: string[], number: number): string[] {
  // An empty cast needs its own case, since a remainder by zero is NaN.
  const start = cast.length > 0 ? number % cast.length : 0;
  return [...cast.slice(start), ...cast.slice(0, start)];
}

/**
 * Gives "A", "A and B" or "A, B, and C", depending on how many there are.
 */
function listNames(people: string[]): string {
  return new Intl.ListFormat("en").format(people);
}
