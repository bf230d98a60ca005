/**
 * An Enter that the member means as one. The one that ends a word in Japanese, Chinese or Korean belongs to the input
 * method; Safari reports it once the word is whole, and then only by the old code of such keys.
 */
export const isEnter = ({ key, isComposing, keyCode }: KeyboardEvent): boolean =>
  key === "Enter" && !isComposing && keyCode !== OF_INPUT_METHOD;
const OF_INPUT_METHOD = 229;

/**
 * Whether Enter sends the message that is being written. With Shift it begins a new line; on a phone, whose keyboard
 * has no Shift beside it, it always does, and the button sends. At a desk there may be no mouse.
 */
export const isEnterToSend = (event: KeyboardEvent): boolean =>
  isEnter(event) && !event.shiftKey && !matchMedia("(pointer: coarse)").matches;
