/** On a phone there is none: the model's file is the maker's. */
export const previewModel = null as null | { host: string; sha256: string; sizeBytes: number };
