import "./columns.css";
import { motionIsReduced } from "../../../kit/motion";

/** On a narrow screen, the record that is being read is below its list. This scrolls there once one is chosen. */
export function scrollToDetail(root: HTMLElement): void {
  const reading = root.querySelector<HTMLElement>(".module-columns > aside");
  if (!reading || reading.getBoundingClientRect().top < innerHeight * 0.6) return;
  reading.scrollIntoView({ block: "start", behavior: motionIsReduced() ? "auto" : "smooth" });
}
