/** Prepares a text for searching: lower case and without accents, so that "cafe" finds "Café". */
export const foldText = (text: string): string =>
  text
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .toLowerCase();
