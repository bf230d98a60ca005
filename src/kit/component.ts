/** A page lists its components and runs them in that order. Importing a component's file does nothing. */
export type Component = () => void;
