/** Lets a line end after the slash of two long words, as in "Police/emergency", in place of inside the second one. */
export const breakAtSlash = (text: string) => text.replace(/(^|[\s(])([A-Za-z]{4,}\/)(?=[A-Za-z]{4,})/g, '$1$2\u200b');
