/**
 * Lets TypeScript check imports of virtual modules, which it can't resolve to files.
 */
declare module "virtual:legal-texts/en" {
  const texts: Readonly<Record<string, { text: string; hash: string }>>;
  export default texts;
}
declare module "virtual:legal-texts/pt" {
  const texts: Readonly<Record<string, { text: string; hash: string }>>;
  export default texts;
}
declare module "virtual:help-content" {
  // Importers must narrow or cast this before use.
  const content: unknown;
  export default content;
}
