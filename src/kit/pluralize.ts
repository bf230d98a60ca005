/** "1 story", "2 stories". */
export const pluralize = (number: number, word: string, words = `${word}s`): string =>
  `${number} ${number === 1 ? word : words}`;
