/** What one can do to the preview from the browser's console, where a phone would be shaken or opened by a link. */
type PreviewPhone = { shake?(): void; openLink?(url: string): void };

export const previewPhone: PreviewPhone = {};
Object.assign(globalThis, { previewPhone });
