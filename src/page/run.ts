import "./theme.css";
import "./controls.css";
import "./surfaces.css";
import "./frame.css";

/** A component is a function; importing its file does nothing. */
export type Component = () => void;

/** Runs the page's components in their order. One that fails is reported and doesn't stop the next. */
export function runPage(components: readonly Component[]): void {
  for (const component of components) {
    try {
      component();
    } catch (failure) {
      reportError(failure);
    }
  }
}
