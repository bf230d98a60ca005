/*
 * Merges the file inputs of pictures and imports into one table; where both define a key, the
 * import entry wins because it is spread last.
 */
import { IMPORT_FILES } from "../actions/imports";
import { PICTURE_FILES } from "../actions/pictures";
import type { FileInputs } from "../app-types";

export const FILE_INPUTS: FileInputs = { ...PICTURE_FILES, ...IMPORT_FILES };
