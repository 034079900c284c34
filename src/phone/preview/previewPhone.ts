/** Functions for the browser's console that shake the previewed phone or open a link. */
type PreviewPhone = { shake?(): void; openLink?(url: string): void };

export const previewPhone: PreviewPhone = {};
Object.assign(globalThis, { previewPhone });
