/**
 * Whether a key press is a real Enter. In Japanese, Chinese and Korean, Enter also confirms a word in the input method.
 * Safari reports that press after the word is finished, so only its old `keyCode` gives it away.
 */
export const isEnter = ({ key, isComposing, keyCode }: KeyboardEvent): boolean =>
  key === "Enter" && !isComposing && keyCode !== OF_INPUT_METHOD;
const OF_INPUT_METHOD = 229;

/**
 * Whether Enter sends the message that is being written. Shift with Enter begins a new line. On a phone, Enter always
 * does, and the button sends. Asks for a touch screen rather than for a mouse, since a computer may have none.
 */
export const isEnterToSend = (event: KeyboardEvent): boolean =>
  isEnter(event) && !event.shiftKey && !matchMedia("(pointer: coarse)").matches;
