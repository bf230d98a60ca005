import type { FileInputs } from "../app-types";

export const FILE_INPUTS: FileInputs = {};
