/** Only the preview has one; a phone downloads the maker's file. */
export const previewModel = null as null | { host: string; sha256: string; sizeBytes: number };
