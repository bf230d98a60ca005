/** Turns the name of a stored field into words: `life_history` becomes "Life History". */
export const labelFromKey = (key: string): string =>
  key
    .replace(/([a-z])([A-Z])/g, "$1 $2")
    .replace(/[_-]+/g, " ")
    .replace(/(^|\s)\S/g, (letter) => letter.toUpperCase());
