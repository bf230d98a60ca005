/** For searching: without accents and in small letters, so that "cafe" finds "Café". */
export const folded = (text: string): string =>
  text
    .normalize("NFD")
    .replace(/[\u0300-\u036f]/g, "")
    .toLowerCase();
