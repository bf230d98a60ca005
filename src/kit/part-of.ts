/** Finds an element in markup that the caller has drawn itself. It must be there, so a missing one is an error. */
export function partOf<Kind extends HTMLElement = HTMLElement>(drawn: ParentNode, selector: string): Kind {
  const part = drawn.querySelector<Kind>(selector);
  if (!part) throw new Error(`What was drawn has no ${selector}.`);
  return part;
}
