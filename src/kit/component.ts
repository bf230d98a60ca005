/** What a page runs, in its own order. Importing a component's file does nothing. */
export type Component = () => void;
