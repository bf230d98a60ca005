export { nothingUnsaved } from "../kit/typed-work";
