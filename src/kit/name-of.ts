/** What a stored field is called: `life_history` reads Life History. */
export const nameOf = (key: string): string =>
  key
    .replace(/([a-z])([A-Z])/g, "$1 $2")
    .replace(/[_-]+/g, " ")
    .replace(/(^|\s)\S/g, (letter) => letter.toUpperCase());
