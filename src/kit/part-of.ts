/** The part that a selector names of markup which the caller has drawn itself, so that it must be there. */
export function partOf<Kind extends HTMLElement = HTMLElement>(drawn: ParentNode, selector: string): Kind {
  const part = drawn.querySelector<Kind>(selector);
  if (!part) throw new Error(`What was drawn has no ${selector}.`);
  return part;
}
