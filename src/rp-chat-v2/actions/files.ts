/*
 * Merges the file handlers for pictures and imports into one table.
 */
import type { FileInputs } from "../app/app-types";
import { IMPORT_FILES } from "./imports";
import { PICTURE_FILES } from "./pictures";

export const FILE_INPUTS: FileInputs = { ...PICTURE_FILES, ...IMPORT_FILES };
